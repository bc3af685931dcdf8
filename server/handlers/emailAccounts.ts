import { defineHandlers } from "@server/api/defineHandlers";
import { getOwnMailboxOrThrow } from "@server/business/mailboxes";
import type { EmailAccountRecord } from "@server/store/tables/emailAccounts";
import type { EmailAccount, emailAccountOperations } from "@/contract/emailAccounts";

/** Leaves out the encrypted password, and when and why the mail server has refused it. */
const describe = ({
  sealed: _,
  refusal: _refusal,
  refusedAt: _refusedAt,
  ...account
}: EmailAccountRecord): EmailAccount => account;

export const emailAccounts = defineHandlers<typeof emailAccountOperations>({
  "emailAccounts.list": {
    right: "anyStaff",
    run: ({ firm }) => ({ items: firm.list("emailAccounts").map(describe) }),
  },
  "emailAccounts.connect": {
    right: "anyStaff",
    run: async ({ firm, caller, vault, externalServices }, { password, ...details }) => {
      await externalServices.mailboxes.checkLogin({ ...details, password });
      const { emailAddress } = details;
      const fields = { displayName: null, ...details, sealed: vault.encrypt(password) };
      const account = firm.runInTransaction(() => {
        const existingAccount = firm.find("emailAccounts", { userId: caller.id, emailAddress });
        return existingAccount
          ? firm.edit("emailAccounts", existingAccount.id, { ...fields, refusal: null })
          : firm.add("emailAccounts", { ...fields, userId: caller.id });
      });
      externalServices.mailboxes.signOut(account.id);
      return describe(account);
    },
  },
  "emailAccounts.delete": {
    right: "anyStaff",
    run: (request, { id }) => {
      getOwnMailboxOrThrow(request, id);
      request.firm.remove("emailAccounts", id);
      request.externalServices.mailboxes.signOut(id);
      return {};
    },
  },
});
