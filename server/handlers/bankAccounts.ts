import { defineHandlers } from "@server/api/defineHandlers";
import { checkAnyRight } from "@server/api/rights";
import { ensureOnePrimary } from "@server/business/billingOrgs";
import type { Firm } from "@server/store/firm";
import type { bankAccountOperations } from "@/contract/bankAccounts";

const ensureOnePrimaryAccount = (firm: Firm, billingOrgId: string, chosenId?: string) =>
  ensureOnePrimary(firm, "bankAccounts", firm.list("bankAccounts", { billingOrgId }), chosenId);

export const bankAccounts = defineHandlers<typeof bankAccountOperations>({
  "bankAccounts.list": {
    right: "anyStaff",
    run: ({ firm }, { billingOrgId }) => ({ items: firm.list("bankAccounts", { billingOrgId }) }),
  },
  "bankAccounts.create": {
    right: "anyStaff",
    run: (request, fields) => {
      checkAnyRight(request, "invoices:create", "settings:manage");
      const { firm } = request;
      return firm.runInTransaction(() => {
        const { id } = firm.add("bankAccounts", { ...fields, isPrimary: false });
        ensureOnePrimaryAccount(firm, fields.billingOrgId);
        return firm.getOrThrow("bankAccounts", id);
      });
    },
  },
  "bankAccounts.update": {
    right: "settings:manage",
    run: ({ firm }, { id, ...changes }) =>
      firm.runInTransaction(() => {
        const before = firm.getOrThrow("bankAccounts", id);
        const isMoved = changes.billingOrgId && changes.billingOrgId !== before.billingOrgId;
        const account = firm.edit("bankAccounts", id, { ...changes, ...(isMoved && { isPrimary: false }) });
        if (isMoved)
          for (const { billingOrgId } of [before, account]) ensureOnePrimaryAccount(firm, billingOrgId);
        return firm.getOrThrow("bankAccounts", id);
      }),
  },
  "bankAccounts.setPrimary": {
    right: "settings:manage",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        const account = firm.getOrThrow("bankAccounts", id);
        ensureOnePrimaryAccount(firm, account.billingOrgId, id);
        const summary = `made ${account.bankName} the primary bank account`;
        firm.log("bankAccounts", account, { happened: "madePrimary", summary });
        return firm.getOrThrow("bankAccounts", id);
      }),
  },
  "bankAccounts.delete": {
    right: "settings:manage",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        const { billingOrgId } = firm.remove("bankAccounts", id);
        ensureOnePrimaryAccount(firm, billingOrgId);
        return { id };
      }),
  },
});
