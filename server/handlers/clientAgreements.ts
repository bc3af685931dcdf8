import { defineHandlers, deleteHandler } from "@server/api/defineHandlers";
import { checkDateOrder } from "@server/store/clock";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import type { AgreementRecord } from "@server/store/tables/clients";
import {
  type ClientAgreement,
  type clientAgreementOperations,
  updateClientAgreementInputSchema,
} from "@/contract/clientAgreements";

/** Adds the number of files to each agreement. */
function describe(firm: Firm, agreements: AgreementRecord[]): ClientAgreement[] {
  const files = firm.list("clientAgreementAttachments", {
    agreementId: new Set(agreements.map(({ id }) => id)),
  });
  return agreements.map((agreement) => ({
    ...agreement,
    fileCount: files.filter(({ agreementId }) => agreementId === agreement.id).length,
  }));
}

const ENGAGEMENT_DATES = ["engagementStart", "engagementEnd"] as const;

export const clientAgreements = defineHandlers<typeof clientAgreementOperations>({
  "clientAgreements.list": {
    right: "clients:view",
    run: ({ firm }, { clientId }) => {
      firm.getOrThrow("clients", clientId);
      return { items: describe(firm, firm.list("clientAgreements", { clientId })) };
    },
  },
  "clientAgreements.create": {
    right: "clients:edit",
    run: ({ firm }, fields) => {
      checkDateOrder(ENGAGEMENT_DATES, fields);
      return describe(firm, [firm.add("clientAgreements", fields)])[0];
    },
  },
  "clientAgreements.update": {
    right: "clients:edit",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = firm.getOrThrow("clientAgreements", id);
      checkEditConflict(updateClientAgreementInputSchema, madeOf, before, changes);
      checkDateOrder(ENGAGEMENT_DATES, changes, before);
      return describe(firm, [firm.edit("clientAgreements", id, changes)])[0];
    },
  },
  "clientAgreements.delete": deleteHandler("clients:edit", "clientAgreements"),
  "clientAgreementAttachments.list": {
    right: "clients:view",
    run: ({ firm }, { agreementId }) => {
      firm.getOrThrow("clientAgreements", agreementId);
      return { items: firm.list("clientAgreementAttachments", { agreementId }) };
    },
  },
  "clientAgreementAttachments.upload": {
    right: "clients:edit",
    run: ({ firm }, { agreementId, ...file }) =>
      firm.runInTransaction(() =>
        firm.add("clientAgreementAttachments", { ...firm.files.save(file), agreementId }),
      ),
  },
  "clientAgreementAttachments.detail": {
    right: "clients:view",
    run: ({ firm }, { id }) => firm.files.getOrThrow(firm.getOrThrow("clientAgreementAttachments", id).id),
  },
  "clientAgreementAttachments.delete": {
    right: "clients:edit",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        firm.files.delete(firm.remove("clientAgreementAttachments", id).id);
        return {};
      }),
  },
});
