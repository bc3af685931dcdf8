import type { Desk, MemberRequest } from "@server/door/answers";
import type { Login } from "@server/mail/account";
import { LoginRefused } from "@server/mail/failures";
import type { WrittenLetter } from "@server/mail/letter";
import type { AskOptions, OpenMailbox } from "@server/mail/mailbox";
import type { Firm, WholeFirm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { EmailAccountRecord } from "@server/store/tables/emailAccounts";

const HOUR_SECONDS = 60 * 60;

/** One's own mailbox. */
export function needMailbox({ firm }: MemberRequest, accountId: string): EmailAccountRecord {
  const account = firm.get("emailAccounts", accountId);
  if (account) return account;
  throw new Refusal("not_found", "This mailbox isn't connected any more. Connect it again.");
}

/**
 * Uses a mailbox, which is signed in to when it is needed. Whoever goes on with a refused password is locked out by the
 * provider, but some refuse the right one for a while: it is tried once an hour. Connected anew, the mailbox opens.
 */
async function withPassword<T>(
  { vault, clock }: Pick<Desk, "vault" | "clock">,
  { whole }: Firm,
  accountId: string,
  run: (loginOf: () => Login) => Promise<T>,
): Promise<T> {
  const account = whole.need("emailAccounts", accountId);
  if (!account.sealed)
    throw new LoginRefused(
      "validation_failed",
      "The password of this mailbox isn't kept any more. Connect it again.",
    );
  const { refusal, refusedAt = "" } = account;
  if (refusal && refusedAt > clock.in(-HOUR_SECONDS)) throw new LoginRefused("validation_failed", refusal);
  try {
    return await run(() => ({ ...account, password: vault.open(account.sealed) }));
  } catch (error) {
    if (error instanceof LoginRefused) {
      // It may have been connected anew meanwhile.
      const now = whole.get("emailAccounts", accountId);
      if (now?.sealed === account.sealed)
        whole.write("emailAccounts", { ...now, refusal: error.message, refusedAt: clock.now() });
    }
    throw error;
  }
}

/** Does something in one's own mailbox. */
export function inMailbox<T>(
  request: MemberRequest,
  accountId: string,
  run: (mailbox: OpenMailbox) => Promise<T>,
  options?: AskOptions,
): Promise<T> {
  needMailbox(request, accountId);
  const { firm, outside } = request;
  return withPassword(request, firm, accountId, (loginOf) =>
    outside.mailboxes.ask(accountId, loginOf, run, options),
  );
}

export const sendFromMailbox = (
  desk: Desk,
  firm: Firm,
  { id }: EmailAccountRecord,
  letter: WrittenLetter,
): Promise<void> => withPassword(desk, firm, id, (loginOf) => desk.outside.mailboxes.send(loginOf(), letter));

/** Takes somebody's mailboxes off the server, with their passwords. */
export function disconnectMailboxes(firm: WholeFirm, { mailboxes }: Desk["outside"], userId: string): void {
  for (const account of firm.list("emailAccounts", { userId })) {
    firm.hide("emailAccounts", account);
    mailboxes.forget(account.id);
  }
}
