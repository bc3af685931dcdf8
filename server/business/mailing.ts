import type { MemberRequest } from "@server/door/answers";
import type { Message } from "@server/mail/message";

/**
 * Sends a mail to a client on the firm's behalf. He sees who it is from, and answers to the organisation that bills him.
 * Whoever calls this checks all that may be wrong before: nothing can take a mail back.
 */
export async function mailClient(
  { firm, firmRecord, send }: MemberRequest,
  message: Omit<Message, "from" | "replyTo">,
  billingOrgId?: string,
): Promise<void> {
  const organisation = billingOrgId ? firm.recall("billingOrgs", billingOrgId) : firm.list("billingOrgs")[0];
  await send({ ...message, from: firmRecord.name, replyTo: organisation?.businessEmail });
}
