import type { MemberRequest } from "@server/door/answers";
import { type Message, writeMessage } from "@server/mail/message";
import { loginTo, needMailbox } from "./mailboxes";

interface Sender {
  /** Which of the sender's mailboxes it goes from. Otherwise it is his first. */
  accountId?: string;
  /** The organisation that the client answers to. */
  billingOrgId?: string;
}

/**
 * Sends a client a mail on the firm's behalf: from the sender's own mailbox or, when he has connected none, through the
 * server's outbox. Whoever calls this first checks all that may be wrong: nothing can take a mail back.
 */
export async function mailClient(
  request: MemberRequest,
  message: Omit<Message, "from" | "replyTo">,
  { accountId, billingOrgId }: Sender = {},
): Promise<void> {
  const { firm, firmRecord, clock, outside, send } = request;
  const organisation = billingOrgId ? firm.recall("billingOrgs", billingOrgId) : firm.list("billingOrgs")[0];
  const mail = { ...message, from: firmRecord.name, replyTo: organisation?.businessEmail };
  const account = accountId ? needMailbox(request, accountId) : firm.list("emailAccounts")[0];
  if (!account) return send(mail);
  const written = await writeMessage(mail, account.emailAddress, clock.now());
  await outside.mailboxes.send(loginTo(request, account), written);
}
