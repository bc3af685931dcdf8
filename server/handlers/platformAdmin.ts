import { defineHandlers, type PlatformRequest } from "@server/api/defineHandlers";
import { endUserSessions } from "@server/api/sessions";
import { Refusal } from "@server/store/refusal";
import type { FirmRecord } from "@server/store/tables/platform";
import type { PlatformTenantSummary, platformAdminOperations } from "@/contract/platformAdmin";

function describeFirm({ store, clock }: PlatformRequest, firm: FirmRecord): PlatformTenantSummary {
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

/** Refuses an approved firm, which the administrator's window may still show as pending. */
function getUnapprovedFirmOrThrow({ store }: PlatformRequest, id: string): FirmRecord {
  const firm = store.server.getOrThrow("firms", id);
  if (firm.status === "active") throw new Refusal("conflict", `${firm.name} was already approved.`);
  return firm;
}

export const platformAdmin = defineHandlers<typeof platformAdminOperations>({
  "platformAdmin.listTenants": {
    right: "platform",
    run: (request, { status }) => ({
      items: request.store.server.list("firms", { status }).map((firm) => describeFirm(request, firm)),
    }),
  },
  "platformAdmin.approveTenant": {
    right: "platform",
    run: (request, { id }) => {
      const { server } = request.store;
      const firm = server.getOrThrow("firms", id);
      return describeFirm(
        request,
        server.write("firms", { ...firm, status: "active", rejectionReason: null }),
      );
    },
  },
  "platformAdmin.rejectTenant": {
    right: "platform",
    run: (request, { id, reason }) => {
      const rejectionReason = reason?.trim() || null;
      const firm = { ...getUnapprovedFirmOrThrow(request, id), status: "rejected" as const, rejectionReason };
      return describeFirm(request, request.store.server.write("firms", firm));
    },
  },
  "platformAdmin.deleteTenant": {
    right: "platform",
    run: (request, { id }) => {
      const { store, clock } = request;
      // The app may repeat this request if its answer got lost. Repeated requests are only recognised for members of a
      // firm.
      if (!store.server.get("firms", id)) return {};
      store.runInTransaction(() => {
        getUnapprovedFirmOrThrow(request, id);
        const staff = store.firm(id, { id: null, now: clock.now }).list("staff");
        for (const member of staff) endUserSessions(request, member.id);
        store.deleteFirm(id);
        store.server.deletePermanently("firms", id);
      });
      return {};
    },
  },
});
