import type { Desk, MemberRequest } from "@server/door/answers";
import { Unreachable, Unsent } from "@server/mail/failures";
import { type Message, writeMessage } from "@server/mail/message";
import type { Firm, WholeFirm } from "@server/store/firm";
import type { EmailAccountRecord } from "@server/store/tables/emailAccounts";
import { needMailbox, sendFromMailbox } from "./mailboxes";

interface Sender {
  /** Which of the sender's mailboxes it goes from. Otherwise it is his first. */
  accountId?: string;
  /** The organisation that the client answers to. */
  billingOrgId?: string;
}

/**
 * Sends a client a mail on the firm's behalf: from the sender's own mailbox or, when he has connected none, by the
 * server's own post. Whoever calls this first checks all that may be wrong: nothing can take a mail back.
 */
export async function mailClient(
  request: MemberRequest,
  message: Omit<Message, "from" | "replyTo">,
  { accountId, billingOrgId }: Sender = {},
): Promise<void> {
  const { firm } = request;
  const account = accountId ? needMailbox(request, accountId) : firm.list("emailAccounts")[0];
  await mailFrom(request, firm, account, message, { billingOrgId, answersTo: request.caller.email });
}

/** Sends a mail on a firm's behalf from somebody's mailbox or, without one, by the server's own post. */
export async function mailFrom(
  desk: Desk,
  firm: Firm,
  account: EmailAccountRecord | undefined,
  message: Omit<Message, "from" | "replyTo">,
  { billingOrgId, answersTo }: { billingOrgId?: string; answersTo?: string } = {},
): Promise<void> {
  const organisation = billingOrgId
    ? firm.recall("billingOrgs", billingOrgId)
    : firm.list("billingOrgs").find(({ isPrimary }) => isPrimary);
  // A firm's own name is as somebody typed it when he registered it.
  const from = (billingOrgId && organisation?.legalName) || desk.store.server.get("firms", firm.id)?.name;
  const mail = { ...message, from, replyTo: organisation?.businessEmail };
  // The server's own address takes no answers.
  if (!account) {
    const uncount = countRecipients(desk, firm.whole, mail);
    try {
      return await desk.send({ ...mail, replyTo: mail.replyTo || answersTo });
    } catch (error) {
      // Agents try again all day.
      if (error instanceof Unsent) uncount();
      throw error;
    }
  }
  const written = await writeMessage(mail, account.emailAddress, desk.clock.now());
  await sendFromMailbox(desk, firm, account, written);
}

/**
 * Everybody's codes come from the same address: a firm that writes to the whole world would have it taken for a nuisance.
 * Answers how to take the count back.
 */
function countRecipients(
  { settings, dailyAmounts }: Desk,
  firm: WholeFirm,
  { to, cc = [] }: Pick<Message, "to" | "cc">,
): () => void {
  const limit = { firm, what: "recipients", most: settings.recipientsADay };
  const count = to.length + cc.length;
  if (!dailyAmounts.hasRoom(limit, count)) {
    throw new Unreachable(
      "rate_limited",
      `Nothing was sent: with this your firm would have written to more than ${limit.most.toLocaleString("en-IN")} people today from Kavlo's own address. This goes on after midnight, and at once from a mailbox of your own.`,
    );
  }
  dailyAmounts.count(limit, count);
  return () => dailyAmounts.count(limit, -count);
}
