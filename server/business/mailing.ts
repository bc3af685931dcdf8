import type { ServerContext, StaffRequest } from "@server/api/defineHandlers";
import { MailNotSentError, MailServiceUnavailableError } from "@server/mail/mailErrors";
import { encodeServerMail, type ServerMail } from "@server/mail/serverMail";
import type { Firm, UnrestrictedFirm } from "@server/store/firm";
import type { EmailAccountRecord } from "@server/store/tables/emailAccounts";
import { getOwnMailboxOrThrow, sendFromMailbox } from "./mailboxes";

interface SenderOptions {
  /** The sender's mailbox to use. By default it is the first one. */
  accountId?: string;
  /** The billing organisation that is named as sender and gets the replies. */
  billingOrgId?: string;
}

/**
 * Sends a client a mail from the caller's mailbox or, without one, from the server's own address. Call this after all
 * checks, because a mail can't be taken back.
 */
export async function sendClientMail(
  request: StaffRequest,
  message: Omit<ServerMail, "from" | "replyTo">,
  { accountId, billingOrgId }: SenderOptions = {},
): Promise<void> {
  const { firm } = request;
  const account = accountId ? getOwnMailboxOrThrow(request, accountId) : firm.list("emailAccounts")[0];
  await sendFirmMail(request, firm, account, message, {
    billingOrgId,
    fallbackReplyTo: request.caller.email,
  });
}

/** Sends a mail for a firm from this mailbox or, without one, from the server's own address. */
export async function sendFirmMail(
  context: ServerContext,
  firm: Firm,
  account: EmailAccountRecord | undefined,
  message: Omit<ServerMail, "from" | "replyTo">,
  { billingOrgId, fallbackReplyTo }: { billingOrgId?: string; fallbackReplyTo?: string } = {},
): Promise<void> {
  const organisation = billingOrgId
    ? firm.getIncludingDeleted("billingOrgs", billingOrgId)
    : firm.list("billingOrgs").find(({ isPrimary }) => isPrimary);
  // Prefer the billing organisation's legal name: the firm's own name is whatever was typed at registration.
  const from = (billingOrgId && organisation?.legalName) || context.store.server.get("firms", firm.id)?.name;
  const mail = { ...message, from, replyTo: organisation?.businessEmail };
  // Replies to the server's own address would be lost, so they go to `fallbackReplyTo` if `replyTo` is empty.
  if (!account) {
    const releaseRecipients = reserveRecipients(context, firm.unrestricted, mail);
    try {
      return await context.sendServerMail({ ...mail, replyTo: mail.replyTo || fallbackReplyTo });
    } catch (error) {
      // Don't count a mail that wasn't sent, because agents retry it all day.
      if (error instanceof MailNotSentError) releaseRecipients();
      throw error;
    }
  }
  const written = await encodeServerMail(mail, account.emailAddress, context.clock.now());
  await sendFromMailbox(context, firm, account, written);
}

/**
 * Counts recipients of mails from the server's own address, and refuses more than the firm's daily limit. Mass mails
 * could get this address blocked, and it also sends all sign-in codes. Call the returned function if the mail wasn't
 * sent, so that its recipients don't count.
 */
function reserveRecipients(
  { settings, dailyAmounts }: ServerContext,
  firm: UnrestrictedFirm,
  { to, cc = [] }: Pick<ServerMail, "to" | "cc">,
): () => void {
  const limit = { firm, counter: "recipients", maximum: settings.recipientsADay };
  const count = to.length + cc.length;
  if (!dailyAmounts.isWithinLimit(limit, count)) {
    throw new MailServiceUnavailableError(
      "rate_limited",
      `Nothing was sent, because your firm can write to only ${limit.maximum.toLocaleString("en-IN")} people a day from Kavlo's own address. Try again after midnight, or connect your own mailbox to send immediately.`,
    );
  }
  dailyAmounts.add(limit, count);
  return () => dailyAmounts.add(limit, -count);
}
