import type { EnrollmentRecord, ServiceRecord } from "@server/store/tables/services";
import type { ClientServiceEnrollment } from "@/contract/clientServiceEnrollments";

/** A service on the client's terms, which are the service's own where he has agreed nothing else. */
export function describeEnrollment(
  service: ServiceRecord,
  enrollment?: EnrollmentRecord,
): ClientServiceEnrollment {
  // Spelled out: a page that shows thousands of clients asks for each of them.
  return {
    // What doesn't recur has no periods, whatever else is said of it.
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
