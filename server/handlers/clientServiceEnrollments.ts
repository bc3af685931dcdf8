import { isDeepStrictEqual } from "node:util";
import { defineHandlers } from "@server/api/defineHandlers";
import { describeEnrollment } from "@server/business/enrollments";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import {
  type ClientServiceEnrollment,
  type clientServiceEnrollmentOperations,
  toggleClientServiceEnrollmentInputSchema,
} from "@/contract/clientServiceEnrollments";

/** The terms of a service that can differ for each client. */
const TERM_FIELDS = ["frequency", "startDay", "targetDueDay", "endDay", "fee"] as const;

const firstDayOfMonth = (month: string) => `${month.slice(0, 7)}-01`;

/**
 * Lists all services that the firm offers, and those it no longer offers but the client still takes. `enabled` is false
 * for services that the client doesn't take.
 */
export function listClientEnrollments(firm: Firm, clientId: string): ClientServiceEnrollment[] {
  firm.getOrThrow("clients", clientId);
  const enrollments = firm.list("clientServiceEnrollments", { clientId });
  const enrollmentsByService = new Map(enrollments.map((enrollment) => [enrollment.serviceId, enrollment]));
  return firm
    .list("services")
    .filter(({ id, status }) => status === "Active" || enrollmentsByService.get(id)?.enabled)
    .map((service) => describeEnrollment(service, enrollmentsByService.get(service.id)));
}

export const clientServiceEnrollments = defineHandlers<typeof clientServiceEnrollmentOperations>({
  "clientServiceEnrollments.list": {
    right: "clients:view",
    run: ({ firm }, { clientId }) => ({ items: listClientEnrollments(firm, clientId) }),
  },
  "clientServiceEnrollments.toggle": {
    right: "clients:edit",
    run: ({ firm, clock }, { clientId, serviceId, enabled, activeFrom, madeOf, ...sentTerms }) => {
      // Check the client too: users can always edit enrollments that they added, even after losing access to the
      // client.
      const client = firm.getEditableOrThrow("clients", clientId);
      const service = firm.getOrThrow("services", serviceId);
      const storedEnrollment = firm.find("clientServiceEnrollments", { clientId, serviceId });
      checkEditConflict(toggleClientServiceEnrollmentInputSchema, madeOf, storedEnrollment ?? {}, {
        activeFrom: activeFrom && firstDayOfMonth(activeFrom),
      });
      // Null means that the service's own value applies, even if it changes later.
      const changedTerms = TERM_FIELDS.filter((term) => sentTerms[term] !== undefined).map((term) => [
        term,
        sentTerms[term] === service[term] ? null : sentTerms[term],
      ]);
      const isSwitchedOn = enabled && !storedEnrollment?.enabled;
      const startDate = activeFrom ?? (isSwitchedOn ? clock.today() : undefined);
      const changes = {
        ...Object.fromEntries(changedTerms),
        enabled,
        activeFrom: startDate && firstDayOfMonth(startDate),
      };
      const action =
        enabled === (storedEnrollment?.enabled ?? false) ? "changed" : `switched ${enabled ? "on" : "off"}`;
      const summary = `${action} ${service.name} for ${client.businessName}`;
      return firm.runInTransaction(() => {
        const enrollment = storedEnrollment
          ? firm.edit("clientServiceEnrollments", storedEnrollment.id, changes, { summary })
          : firm.add("clientServiceEnrollments", { ...changes, clientId, serviceId }, { summary });
        // Screens that show the services of all clients reload only those of clients with a new `updatedAt`.
        if (!isDeepStrictEqual(enrollment, storedEnrollment)) {
          firm.unrestricted.write("clients", { ...client, updatedAt: clock.now() });
        }
        return describeEnrollment(service, enrollment);
      });
    },
  },
});
