import { boolean, coercedNumber, itemsOf, matching, object, type Read, text, uuid } from "./fields";
import { get, post } from "./operation";
import { periodDayFields, serviceFrequencySchema } from "./services";

/** What one client has agreed, where it differs from the service's own terms. */
const agreedFields = {
  frequency: serviceFrequencySchema.optional(),
  ...periodDayFields,
  fee: coercedNumber({ min: 0 }).optional(),
};

/** A service of the catalogue as one client takes it, or doesn't. */
export const clientServiceEnrollmentSchema = object({
  serviceId: uuid(),
  serviceName: text(),
  /** The category's name. */
  category: text(),
  enabled: boolean(),
  ...agreedFields,
  /** "YYYY-MM-01", the first month whose filings count. None counts them all. */
  activeFrom: text().optional(),
});
export type ClientServiceEnrollment = Read<typeof clientServiceEnrollmentSchema>;

export const listClientServiceEnrollmentsQuerySchema = object({ clientId: uuid() });
/** Every service of the catalogue, also those that the client doesn't take. */
export const listClientServiceEnrollmentsOutputSchema = itemsOf(clientServiceEnrollmentSchema);

export const toggleClientServiceEnrollmentInputSchema = object({
  clientId: uuid(),
  serviceId: uuid(),
  enabled: boolean(),
  ...agreedFields,
  /**
   * A month, or a date that stands for its month. Without it a service that is switched on starts with the
   * current month, and any other change keeps the stored one.
   */
  activeFrom: matching(/^\d{4}-(0[1-9]|1[0-2])(-\d{2})?$/).optional(),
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
