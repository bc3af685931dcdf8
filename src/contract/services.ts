import {
  SERVICE_IMPORT_LIMIT,
  serviceDifficulties,
  serviceDueTimings,
  serviceFrequencies,
  serviceStatuses,
} from "./choices/services";
import {
  boolean,
  coercedInteger,
  coercedNumber,
  editable,
  emptyOutputSchema,
  idSchema,
  integer,
  listOf,
  madeOf,
  object,
  oneOf,
  type Read,
  text,
  uuid,
} from "./fields";
import { importResultSchema } from "./imports";
import { listQuerySchema, paginatedSchema } from "./lists";
import { get, post } from "./operation";

export const serviceFrequencySchema = oneOf(serviceFrequencies);
export const serviceStatusSchema = oneOf(serviceStatuses);
/** A service names its category; it doesn't hold the category's id. */
export const serviceCategoryNameSchema = text({ min: 1, max: 100 });

/** Days of the month in which a period's work is due. Nothing bounds them. */
export const periodDayFields = {
  startDay: coercedInteger().optional(),
  targetDueDay: coercedInteger().optional(),
  endDay: coercedInteger().optional(),
};

/** Amounts are rupees. */
const serviceFields = {
  name: text({ min: 1, max: 200 }),
  category: serviceCategoryNameSchema,
  frequency: serviceFrequencySchema,
  difficulty: oneOf(serviceDifficulties).optional(),
  isRecurring: boolean().default(true),
  description: text({ max: 2000 }).optional(),
  /** None reads as "After period ends". */
  dueTiming: oneOf(serviceDueTimings).optional(),
  ...periodDayFields,
  fee: coercedNumber({ min: 0 }).default(0),
  /** A label from the firm's own list, such as "Exempt from GST". */
  taxRate: text({ max: 100 }).optional(),
  /** What invoice lines compute with. None is "not set", which isn't 0 %. */
  taxRatePercent: coercedNumber({ min: 0, max: 100 }).optional(),
  sacCode: text({ max: 50 }).optional(),
  exemptionReason: text({ max: 200 }).optional(),
  /** Out-of-pocket expenses. */
  oopExpenses: coercedNumber({ min: 0, rupees: true }).optional(),
  maxBudget: coercedNumber({ min: 0, rupees: true }).optional(),
  /** The turnaround time: days, and hours and minutes as "00:00". */
  tatDays: coercedInteger({ min: 0 }).optional(),
  tatHours: text({ max: 20 }).optional(),
  note: text({ max: 2000 }).optional(),
};

export const serviceSchema = object({
  ...serviceFields,
  id: uuid(),
  /** Built into the catalogue. */
  isDefault: boolean(),
  checklist: listOf(object({ field: text(), note: text().optional() })),
  /** Standard operating procedures. */
  sopCount: integer(),
  subTaskCount: integer(),
  status: serviceStatusSchema,
  createdAt: text(),
  updatedAt: text(),
});
export type Service = Read<typeof serviceSchema>;

export const createServiceInputSchema = object(serviceFields);
export const updateServiceInputSchema = object({
  ...editable(serviceFields),
  id: uuid(),
  status: serviceStatusSchema.optional(),
  madeOf: madeOf(),
});
export const listServicesQuerySchema = object({
  ...listQuerySchema.shape,
  category: serviceCategoryNameSchema.optional(),
});
export const listServicesOutputSchema = paginatedSchema(serviceSchema);
export const importServicesInputSchema = object({
  rows: listOf(createServiceInputSchema, { min: 1, max: SERVICE_IMPORT_LIMIT }),
});

/** One period's own days, in place of the service's. */
export const scheduleOverrideSchema = object({
  periodKey: text({ min: 1, max: 20 }),
  ...periodDayFields,
});
export type ScheduleOverride = Read<typeof scheduleOverrideSchema>;

export const getServiceScheduleInputSchema = object({ serviceId: uuid() });
export const getServiceScheduleOutputSchema = object({ overrides: listOf(scheduleOverrideSchema) });
export const saveServiceScheduleInputSchema = object({
  serviceId: uuid(),
  overrides: listOf(scheduleOverrideSchema, { max: 500 }),
});

export const serviceOperations = {
  "services.create": post("/v1/services", createServiceInputSchema, serviceSchema),
  "services.list": get("/v1/services", listServicesQuerySchema, listServicesOutputSchema),
  "services.get": get("/v1/services/detail", idSchema, serviceSchema),
  "services.update": post("/v1/services/update", updateServiceInputSchema, serviceSchema),
  "services.delete": post("/v1/services/delete", idSchema, emptyOutputSchema),
  "services.import": post("/v1/services/import", importServicesInputSchema, importResultSchema),
  "services.getSchedule": get(
    "/v1/services/schedule",
    getServiceScheduleInputSchema,
    getServiceScheduleOutputSchema,
  ),
  "services.saveSchedule": post(
    "/v1/services/schedule",
    saveServiceScheduleInputSchema,
    getServiceScheduleOutputSchema,
  ),
};
