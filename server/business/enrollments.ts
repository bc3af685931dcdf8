import type { EnrollmentRecord, ServiceRecord } from "@server/store/tables/services";
import type { ClientServiceEnrollment } from "@/contract/clientServiceEnrollments";

/** The terms on which a client takes a service. The service's own terms apply where the enrollment sets none. */
export function describeEnrollment(
  service: ServiceRecord,
  enrollment?: EnrollmentRecord,
): ClientServiceEnrollment {
  // Fields are listed one by one for speed: pages with thousands of clients call this for each of them.
  return {
    // A service that isn't recurring has no frequency, even if one is stored.
    frequency: service.isRecurring ? (enrollment?.frequency ?? service.frequency) : "-",
    startDay: enrollment?.startDay ?? service.startDay,
    targetDueDay: enrollment?.targetDueDay ?? service.targetDueDay,
    endDay: enrollment?.endDay ?? service.endDay,
    fee: enrollment?.fee ?? service.fee,
    serviceId: service.id,
    serviceName: service.name,
    category: service.category,
    enabled: enrollment?.enabled ?? false,
    activeFrom: enrollment?.activeFrom,
  };
}
