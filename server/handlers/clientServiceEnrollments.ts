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

/** What a client may agree on for himself. */
const TERMS = ["frequency", "startDay", "targetDueDay", "endDay", "fee"] as const;

const firstOf = (month: string) => `${month.slice(0, 7)}-01`;

/** What the firm offers, with what of it a client takes. */
export function enrollmentsOf(firm: Firm, clientId: string): ClientServiceEnrollment[] {
  firm.getOrThrow("clients", clientId);
  const enrollments = firm.list("clientServiceEnrollments", { clientId });
  const byService = new Map(enrollments.map((enrollment) => [enrollment.serviceId, enrollment]));
  return firm
    .list("services")
    .filter(({ id, status }) => status === "Active" || byService.get(id)?.enabled)
    .map((service) => describeEnrollment(service, byService.get(service.id)));
}

export const clientServiceEnrollments = defineHandlers<typeof clientServiceEnrollmentOperations>({
  "clientServiceEnrollments.list": {
    right: "clients:view",
    run: ({ firm }, { clientId }) => ({ items: enrollmentsOf(firm, clientId) }),
  },
  "clientServiceEnrollments.toggle": {
    right: "clients:edit",
    run: ({ firm, clock }, { clientId, serviceId, enabled, activeFrom, madeOf, ...sent }) => {
      // Whoever has switched it on before may work for others by now.
      const client = firm.getEditableOrThrow("clients", clientId);
      const service = firm.getOrThrow("services", serviceId);
      const known = firm.find("clientServiceEnrollments", { clientId, serviceId });
      checkEditConflict(toggleClientServiceEnrollmentInputSchema, madeOf, known ?? {}, {
        activeFrom: activeFrom && firstOf(activeFrom),
      });
      // What is the service's own shall go on following the service.
      const terms = TERMS.filter((term) => sent[term] !== undefined).map((term) => [
        term,
        sent[term] === service[term] ? null : sent[term],
      ]);
      const isSwitchedOn = enabled && !known?.enabled;
      const from = activeFrom ?? (isSwitchedOn ? clock.today() : undefined);
      const changes = {
        ...Object.fromEntries(terms),
        enabled,
        activeFrom: from && firstOf(from),
      };
      const did = enabled === (known?.enabled ?? false) ? "changed" : `switched ${enabled ? "on" : "off"}`;
      const summary = `${did} ${service.name} for ${client.businessName}`;
      return firm.runInTransaction(() => {
        const enrollment = known
          ? firm.edit("clientServiceEnrollments", known.id, changes, { summary })
          : firm.add("clientServiceEnrollments", { ...changes, clientId, serviceId }, { summary });
        // By this a page that shows all clients' services finds the one whose it has to read again.
        if (!isDeepStrictEqual(enrollment, known)) {
          firm.unrestricted.write("clients", { ...client, updatedAt: clock.now() });
        }
        return describeEnrollment(service, enrollment);
      });
    },
  },
});
