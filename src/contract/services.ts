import {
  SERVICE_IMPORT_LIMIT,
  serviceDifficulties,
  serviceDueTimings,
  serviceFrequencies,
  serviceStatuses,
} from "./constants/services";
import {
  boolean,
  coercedInteger,
  coercedNumber,
  editableFields,
  emptyOutputSchema,
  type Infer,
  idSchema,
  integer,
  listOf,
  madeOf,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { importResultSchema } from "./imports";
import { listQuerySchema, paginatedSchema } from "./lists";
import { get, post } from "./operation";

export const serviceFrequencySchema = oneOf(serviceFrequencies);
export const serviceStatusSchema = oneOf(serviceStatuses);
/** Services refer to their category by its name, not by an id. */
export const serviceCategoryNameSchema = text({ min: 1, max: 100 });

/**
 * The days of the month on which the work for a period starts, should be finished and is due. Any integer is accepted.
 */
export const periodDayFields = {
  startDay: coercedInteger().optional(),
  targetDueDay: coercedInteger().optional(),
  endDay: coercedInteger().optional(),
};

/** Amounts are in rupees. */
const serviceFields = {
  name: text({ min: 1, max: 200 }),
  category: serviceCategoryNameSchema,
  frequency: serviceFrequencySchema,
  difficulty: oneOf(serviceDifficulties).optional(),
  isRecurring: boolean().default(true),
  description: text({ max: 2000 }).optional(),
  /** If absent, "After period ends" applies. */
  dueTiming: oneOf(serviceDueTimings).optional(),
  ...periodDayFields,
  fee: coercedNumber({ min: 0 }).default(0),
  /** An option from the firm's settings, such as "Exempt from GST". */
  taxRate: text({ max: 100 }).optional(),
  /** The rate for invoice lines. Absent means that it isn't set, which differs from 0%. */
  taxRatePercent: coercedNumber({ min: 0, max: 100 }).optional(),
  sacCode: text({ max: 50 }).optional(),
  exemptionReason: text({ max: 200 }).optional(),
  /** Out-of-pocket expenses. */
  oopExpenses: coercedNumber({ min: 0, rupees: true }).optional(),
  maxBudget: coercedNumber({ min: 0, rupees: true }).optional(),
  /** The turnaround time in days. `tatHours` adds hours and minutes, such as "04:30". */
  tatDays: coercedInteger({ min: 0 }).optional(),
  tatHours: text({ max: 20 }).optional(),
  note: text({ max: 2000 }).optional(),
};

export const serviceSchema = object({
  ...serviceFields,
  id: uuid(),
  /** Whether the service is built in. */
  isDefault: boolean(),
  checklist: listOf(object({ field: text(), note: text().optional() })),
  /** The number of standard operating procedures. */
  sopCount: integer(),
  subTaskCount: integer(),
  status: serviceStatusSchema,
  createdAt: text(),
  updatedAt: text(),
});
export type Service = Infer<typeof serviceSchema>;

export const createServiceInputSchema = object(serviceFields);
export const updateServiceInputSchema = object({
  ...editableFields(serviceFields),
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

/** The days for one period, which replace those of the service. */
export const scheduleOverrideSchema = object({
  periodKey: text({ min: 1, max: 20 }),
  ...periodDayFields,
});
export type ScheduleOverride = Infer<typeof scheduleOverrideSchema>;

export const getServiceScheduleInputSchema = object({ serviceId: uuid() });
export const getServiceScheduleOutputSchema = object({ overrides: listOf(scheduleOverrideSchema) });
export const saveServiceScheduleInputSchema = object({
  serviceId: uuid(),
  overrides: listOf(scheduleOverrideSchema, { max: 500 }),
  /**
   * The days that the changed periods had when the user read them. The server refuses to replace other days, because
   * another user has set them since. Without `madeOf`, nothing is compared.
   */
  madeOf: getServiceScheduleOutputSchema.optional(),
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
