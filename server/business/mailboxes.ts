import type { ServerContext, StaffRequest } from "@server/api/defineHandlers";
import type { EncodedMail } from "@server/mail/encodeMail";
import type { ConnectedMailbox, MailboxTaskOptions } from "@server/mail/mailboxQueue";
import { MailLoginError } from "@server/mail/mailErrors";
import type { MailboxLogin } from "@server/mail/mailHosts";
import type { Firm, UnrestrictedFirm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { EmailAccountRecord } from "@server/store/tables/emailAccounts";

const HOUR_SECONDS = 60 * 60;

export function getOwnMailboxOrThrow({ firm }: StaffRequest, accountId: string): EmailAccountRecord {
  const account = firm.get("emailAccounts", accountId);
  if (account) return account;
  throw new Refusal("not_found", "This mailbox isn't connected any more. Connect it again.");
}

/**
 * Calls `run` with a function that returns the mailbox's login. A refused password is tried again after an hour at the
 * earliest, because mail providers lock accounts after repeated failures. Connecting the mailbox again ends this wait.
 */
async function runWithLogin<T>(
  { vault, clock }: Pick<ServerContext, "vault" | "clock">,
  { unrestricted }: Firm,
  accountId: string,
  run: (getLogin: () => MailboxLogin) => Promise<T>,
): Promise<T> {
  const account = unrestricted.getOrThrow("emailAccounts", accountId);
  if (!account.sealed)
    throw new MailLoginError(
      "validation_failed",
      "The password of this mailbox isn't stored any more. Connect the mailbox again.",
    );
  const { refusal, refusedAt = "" } = account;
  if (refusal && refusedAt > clock.secondsFromNow(-HOUR_SECONDS))
    throw new MailLoginError("validation_failed", refusal);
  try {
    return await run(() => ({ ...account, password: vault.decrypt(account.sealed) }));
  } catch (error) {
    if (error instanceof MailLoginError) {
      // The user may have connected the mailbox again in the meantime.
      const currentAccount = unrestricted.get("emailAccounts", accountId);
      if (currentAccount?.sealed === account.sealed)
        unrestricted.write("emailAccounts", {
          ...currentAccount,
          refusal: error.message,
          refusedAt: clock.now(),
        });
    }
    throw error;
  }
}

export function runInOwnMailbox<T>(
  request: StaffRequest,
  accountId: string,
  run: (mailbox: ConnectedMailbox) => Promise<T>,
  options?: MailboxTaskOptions,
): Promise<T> {
  getOwnMailboxOrThrow(request, accountId);
  const { firm, externalServices } = request;
  return runWithLogin(request, firm, accountId, (getLogin) =>
    externalServices.mailboxes.run(accountId, getLogin, run, options),
  );
}

export const sendFromMailbox = (
  context: ServerContext,
  firm: Firm,
  { id }: EmailAccountRecord,
  mail: EncodedMail,
): Promise<void> =>
  runWithLogin(context, firm, id, (getLogin) => context.externalServices.mailboxes.send(getLogin(), mail));

/** Deletes a member's mailboxes from Kavlo and erases their passwords. The mails stay with the provider. */
export function disconnectMailboxes(
  firm: UnrestrictedFirm,
  { mailboxes }: ServerContext["externalServices"],
  userId: string,
): void {
  for (const account of firm.list("emailAccounts", { userId })) {
    firm.softDelete("emailAccounts", account);
    mailboxes.signOut(account.id);
  }
}
