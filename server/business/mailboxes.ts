import type { Desk, MemberRequest } from "@server/door/answers";
import type { Login } from "@server/mail/account";
import type { AskOptions, OpenMailbox } from "@server/mail/mailbox";
import type { WholeFirm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { EmailAccountRecord } from "@server/store/tables/emailAccounts";

/** One's own mailbox. */
export function needMailbox({ firm }: MemberRequest, accountId: string): EmailAccountRecord {
  const account = firm.get("emailAccounts", accountId);
  if (account) return account;
  throw new Refusal("not_found", "This mailbox isn't connected any more. Connect it again.");
}

export function loginTo({ vault }: Pick<Desk, "vault">, { sealed, ...account }: EmailAccountRecord): Login {
  return { ...account, password: vault.open(sealed) };
}

/** Does something in one's own mailbox. */
export function inMailbox<T>(
  request: MemberRequest,
  accountId: string,
  run: (mailbox: OpenMailbox) => Promise<T>,
  options?: AskOptions,
): Promise<T> {
  const account = needMailbox(request, accountId);
  return request.outside.mailboxes.ask(accountId, () => loginTo(request, account), run, options);
}

/** Takes somebody's mailboxes off the server, with their passwords. */
export function disconnectMailboxes(firm: WholeFirm, { mailboxes }: Desk["outside"], userId: string): void {
  for (const account of firm.list("emailAccounts", { userId })) {
    firm.hide("emailAccounts", account);
    mailboxes.forget(account.id);
  }
}
