import { answers, deletes } from "@server/door/answers";
import { checkOrder } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import { checkMadeOf } from "@server/store/madeOf";
import type { AgreementRecord } from "@server/store/tables/clients";
import {
  type ClientAgreement,
  type clientAgreementOperations,
  updateClientAgreementInputSchema,
} from "@/contract/clientAgreements";

/** Adds to agreements how many files each has. */
function describe(firm: Firm, agreements: AgreementRecord[]): ClientAgreement[] {
  const files = firm.list("clientAgreementAttachments", {
    agreementId: new Set(agreements.map(({ id }) => id)),
  });
  return agreements.map((agreement) => ({
    ...agreement,
    fileCount: files.filter(({ agreementId }) => agreementId === agreement.id).length,
  }));
}

const ENGAGEMENT = ["engagementStart", "engagementEnd"] as const;

export const clientAgreements = answers<typeof clientAgreementOperations>({
  "clientAgreements.list": {
    right: "clients:view",
    run: ({ firm }, { clientId }) => {
      firm.need("clients", clientId);
      return { items: describe(firm, firm.list("clientAgreements", { clientId })) };
    },
  },
  "clientAgreements.create": {
    right: "clients:edit",
    run: ({ firm }, fields) => {
      checkOrder(ENGAGEMENT, fields);
      return describe(firm, [firm.add("clientAgreements", fields)])[0];
    },
  },
  "clientAgreements.update": {
    right: "clients:edit",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = firm.need("clientAgreements", id);
      checkMadeOf(updateClientAgreementInputSchema, madeOf, before, changes);
      checkOrder(ENGAGEMENT, changes, before);
      return describe(firm, [firm.edit("clientAgreements", id, changes)])[0];
    },
  },
  "clientAgreements.delete": deletes("clients:edit", "clientAgreements"),
  "clientAgreementAttachments.list": {
    right: "clients:view",
    run: ({ firm }, { agreementId }) => {
      firm.need("clientAgreements", agreementId);
      return { items: firm.list("clientAgreementAttachments", { agreementId }) };
    },
  },
  "clientAgreementAttachments.upload": {
    right: "clients:edit",
    run: ({ firm }, { agreementId, ...file }) =>
      firm.together(() => firm.add("clientAgreementAttachments", { ...firm.files.keep(file), agreementId })),
  },
  "clientAgreementAttachments.detail": {
    right: "clients:view",
    run: ({ firm }, { id }) => firm.files.need(firm.need("clientAgreementAttachments", id).id),
  },
  "clientAgreementAttachments.delete": {
    right: "clients:edit",
    run: ({ firm }, { id }) =>
      firm.together(() => {
        firm.files.drop(firm.remove("clientAgreementAttachments", id).id);
        return {};
      }),
  },
});
