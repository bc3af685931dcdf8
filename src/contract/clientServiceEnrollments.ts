import {
  boolean,
  coercedNumber,
  type Infer,
  itemsSchema,
  madeOf,
  object,
  text,
  textMatching,
  uuid,
} from "./fields";
import { get, post } from "./operation";
import { periodDayFields, serviceFrequencySchema } from "./services";

/** The terms of a service that can be different for each client. */
const clientTermsFields = {
  frequency: serviceFrequencySchema.optional(),
  ...periodDayFields,
  fee: coercedNumber({ min: 0 }).optional(),
};

/** A service of the firm, and whether the client uses it. */
export const clientServiceEnrollmentSchema = object({
  serviceId: uuid(),
  serviceName: text(),
  /** The category's name. */
  category: text(),
  enabled: boolean(),
  ...clientTermsFields,
  /** The first month for which filings are due, as "YYYY-MM-01". Absent if there is no such limit. */
  activeFrom: text().optional(),
});
export type ClientServiceEnrollment = Infer<typeof clientServiceEnrollmentSchema>;

export const listClientServiceEnrollmentsQuerySchema = object({ clientId: uuid() });
/** Contains all active services, also those that the client doesn't use. */
export const listClientServiceEnrollmentsOutputSchema = itemsSchema(clientServiceEnrollmentSchema);

export const toggleClientServiceEnrollmentInputSchema = object({
  clientId: uuid(),
  serviceId: uuid(),
  enabled: boolean(),
  ...clientTermsFields,
  /**
   * A month ("2025-06") or any day in it. If absent, a service that is being switched on starts with the current month,
   * and other changes keep the stored month.
   */
  activeFrom: textMatching(/^\d{4}-(0[1-9]|1[0-2])(-\d{2})?$/).optional(),
  madeOf: madeOf(),
});

export const clientServiceEnrollmentOperations = {
  "clientServiceEnrollments.list": get(
    "/v1/client-service-enrollments",
    listClientServiceEnrollmentsQuerySchema,
    listClientServiceEnrollmentsOutputSchema,
  ),
  "clientServiceEnrollments.toggle": post(
    "/v1/client-service-enrollments/toggle",
    toggleClientServiceEnrollmentInputSchema,
    clientServiceEnrollmentSchema,
  ),
};
