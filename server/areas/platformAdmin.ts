import { answers, type PlatformRequest } from "@server/answers";
import type { FirmRecord } from "@server/records";
import { endSessionsOf } from "@server/sessions";
import type { PlatformTenantSummary, platformAdminOperations } from "@/contract/platformAdmin";

const FIRM = "This firm";

function summaryOf({ store, clock }: PlatformRequest, firm: FirmRecord): PlatformTenantSummary {
  const owner = store.firm(firm.id, { id: null, now: clock.now }).get("staff", firm.ownerId);
  return {
    id: firm.id,
    firmName: firm.name,
    ownerName: owner?.displayName ?? null,
    ownerEmail: owner?.email ?? null,
    ownerMobile: owner?.mobile ?? null,
    registeredAt: firm.registeredAt,
    status: firm.status,
    rejectionReason: firm.rejectionReason,
  };
}

function decide(
  request: PlatformRequest,
  id: string,
  decision: Pick<FirmRecord, "status" | "rejectionReason">,
): PlatformTenantSummary {
  const { server } = request.store;
  const firm = server.write("firms", { ...server.need("firms", id, FIRM), ...decision });
  return summaryOf(request, firm);
}

export const platformAdmin = answers<typeof platformAdminOperations>({
  "platformAdmin.listTenants": {
    right: "platform",
    run: (request, { status }) => ({
      items: request.store.server.list("firms", { status }).map((firm) => summaryOf(request, firm)),
    }),
  },
  "platformAdmin.approveTenant": {
    right: "platform",
    run: (request, { id }) => decide(request, id, { status: "active", rejectionReason: null }),
  },
  "platformAdmin.rejectTenant": {
    right: "platform",
    run: (request, { id, reason }) =>
      decide(request, id, { status: "rejected", rejectionReason: reason?.trim() || null }),
  },
  "platformAdmin.deleteTenant": {
    right: "platform",
    run: (request, { id }) => {
      const { store, clock } = request;
      store.together(() => {
        store.server.need("firms", id, FIRM);
        const staff = store.firm(id, { id: null, now: clock.now }).list("staff");
        for (const member of staff) endSessionsOf(request, member.id);
        store.forgetFirm(id);
        store.server.forget("firms", id);
      });
      return {};
    },
  },
});
