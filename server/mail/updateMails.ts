import { Refusal } from "@server/store/refusal";
import type { EmailFolder } from "@/contract/constants/emailMessages";
import type { EmailMessage } from "@/contract/emailMessages";
import type { ConnectedMailbox } from "./mailboxQueue";
import { createMailNotFoundRefusal, importantFlag, type MailLocation, readMailSummary } from "./readMails";

/** The mail client answers with false what the server refuses. */
function checkAccepted(isDone: unknown): void {
  if (!isDone) throw new Refusal("server_error", "The mail server refused this change.");
}

export interface MailFlags {
  isRead?: boolean;
  isFlagged?: boolean;
  isImportant?: boolean;
}

/** Marks a mail, and says what it is like then. */
export async function updateMailFlags(
  mailbox: ConnectedMailbox,
  place: MailLocation,
  { isRead, isFlagged, isImportant }: MailFlags,
): Promise<EmailMessage> {
  const { client, hasLabels } = mailbox;
  await mailbox.openFolder(place.folder);
  const marks = [
    { flag: "\\Seen", is: isRead },
    { flag: "\\Flagged", is: isFlagged },
    { flag: importantFlag(mailbox), is: isImportant, useLabels: hasLabels },
  ];
  for (const { flag, is, useLabels } of marks) {
    if (is === undefined) continue;
    const options = { uid: true, useLabels };
    checkAccepted(
      is
        ? await client.messageFlagsAdd(String(place.uid), [flag], options)
        : await client.messageFlagsRemove(String(place.uid), [flag], options),
    );
  }
  return readMailSummary(mailbox, place);
}

/** Opens a mail's folder. To move what another program has taken away succeeds, as far as mail servers are concerned. */
async function openAt(mailbox: ConnectedMailbox, { folder, uid }: MailLocation): Promise<void> {
  await mailbox.reopenFolder(folder);
  if (!(await mailbox.client.fetchOne(String(uid), { uid: true }, { uid: true })))
    throw createMailNotFoundRefusal();
}

async function move(mailbox: ConnectedMailbox, place: MailLocation, to: EmailFolder): Promise<void> {
  const { folder, uid } = place;
  await openAt(mailbox, place);
  if (folder === to) return;
  checkAccepted(
    await mailbox.client.messageMove(String(uid), mailbox.getFolderPathOrThrow(to), { uid: true }),
  );
}

/** Takes a mail out of the inbox. It stays in "All Mail". */
export async function archiveMail(mailbox: ConnectedMailbox, place: MailLocation): Promise<void> {
  if (place.folder !== "All Mail" || !mailbox.hasLabels) return move(mailbox, place, "All Mail");
  await openAt(mailbox, place);
  const options = { uid: true, useLabels: true };
  checkAccepted(await mailbox.client.messageFlagsRemove(String(place.uid), ["\\Inbox"], options));
}

export const moveToTrash = (mailbox: ConnectedMailbox, place: MailLocation): Promise<void> =>
  move(mailbox, place, "Trash");

function checkInTrash({ folder }: MailLocation): void {
  if (folder !== "Trash") throw new Refusal("conflict", "This message isn't in Trash. Delete it first.");
}

export async function restoreFromTrash(mailbox: ConnectedMailbox, place: MailLocation): Promise<void> {
  checkInTrash(place);
  await move(mailbox, place, "INBOX");
}

/** Nothing brings it back. */
export async function deleteMailPermanently(mailbox: ConnectedMailbox, place: MailLocation): Promise<void> {
  checkInTrash(place);
  await openAt(mailbox, place);
  checkAccepted(await mailbox.client.messageDelete(String(place.uid), { uid: true }));
}
