import { needMailbox } from "@server/business/mailboxes";
import { answers } from "@server/door/answers";
import type { EmailAccountRecord } from "@server/store/tables/emailAccounts";
import type { EmailAccount, emailAccountOperations } from "@/contract/emailAccounts";

/** The password stays here, with what became of it. */
const describe = ({
  sealed: _,
  refusal: _refusal,
  refusedAt: _refusedAt,
  ...account
}: EmailAccountRecord): EmailAccount => account;

export const emailAccounts = answers<typeof emailAccountOperations>({
  "emailAccounts.list": {
    right: "member",
    run: ({ firm }) => ({ items: firm.list("emailAccounts").map(describe) }),
  },
  "emailAccounts.connect": {
    right: "member",
    run: async ({ firm, caller, vault, outside }, { password, ...details }) => {
      await outside.mailboxes.tryLogin({ ...details, password });
      const { emailAddress } = details;
      const fields = { displayName: null, ...details, sealed: vault.seal(password) };
      const account = firm.together(() => {
        const known = firm.find("emailAccounts", { userId: caller.id, emailAddress });
        return known
          ? firm.edit("emailAccounts", known.id, { ...fields, refusal: null })
          : firm.add("emailAccounts", { ...fields, userId: caller.id });
      });
      outside.mailboxes.forget(account.id);
      return describe(account);
    },
  },
  "emailAccounts.delete": {
    right: "member",
    run: (request, { id }) => {
      needMailbox(request, id);
      request.firm.remove("emailAccounts", id);
      request.outside.mailboxes.forget(id);
      return {};
    },
  },
});
