import { settlePrimary } from "@server/business/billingOrgs";
import { answers } from "@server/door/answers";
import { needOneOf } from "@server/door/rights";
import type { Firm } from "@server/store/firm";
import type { bankAccountOperations } from "@/contract/bankAccounts";

const settle = (firm: Firm, billingOrgId: string, chosenId?: string) =>
  settlePrimary(firm, "bankAccounts", firm.list("bankAccounts", { billingOrgId }), chosenId);

export const bankAccounts = answers<typeof bankAccountOperations>({
  "bankAccounts.list": {
    right: "member",
    run: ({ firm }, { billingOrgId }) => ({ items: firm.list("bankAccounts", { billingOrgId }) }),
  },
  "bankAccounts.create": {
    right: "member",
    run: (request, fields) => {
      needOneOf(request, "invoices:create", "settings:manage");
      const { firm } = request;
      return firm.together(() => {
        const { id } = firm.add("bankAccounts", { ...fields, isPrimary: false });
        settle(firm, fields.billingOrgId);
        return firm.need("bankAccounts", id);
      });
    },
  },
  "bankAccounts.update": {
    right: "settings:manage",
    run: ({ firm }, { id, ...changes }) =>
      firm.together(() => {
        const before = firm.need("bankAccounts", id);
        const isMoved = changes.billingOrgId && changes.billingOrgId !== before.billingOrgId;
        const account = firm.edit("bankAccounts", id, { ...changes, ...(isMoved && { isPrimary: false }) });
        if (isMoved) for (const { billingOrgId } of [before, account]) settle(firm, billingOrgId);
        return firm.need("bankAccounts", id);
      }),
  },
  "bankAccounts.setPrimary": {
    right: "settings:manage",
    run: ({ firm }, { id }) =>
      firm.together(() => {
        const account = firm.need("bankAccounts", id);
        settle(firm, account.billingOrgId, id);
        const summary = `made ${account.bankName} the primary bank account`;
        firm.log("bankAccounts", account, { happened: "madePrimary", summary });
        return firm.need("bankAccounts", id);
      }),
  },
  "bankAccounts.delete": {
    right: "settings:manage",
    run: ({ firm }, { id }) =>
      firm.together(() => {
        const { billingOrgId } = firm.remove("bankAccounts", id);
        settle(firm, billingOrgId);
        return { id };
      }),
  },
});
