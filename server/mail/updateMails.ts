import { Refusal } from "@server/store/refusal";
import type { EmailFolder } from "@/contract/constants/emailMessages";
import type { EmailMessage } from "@/contract/emailMessages";
import type { ConnectedMailbox } from "./mailboxQueue";
import { createMailNotFoundRefusal, importantFlag, type MailLocation, readMailSummary } from "./readMails";

/** The IMAP client returns false for a command that the mail server refused. */
function checkNotRefused(result: unknown): void {
  if (!result) throw new Refusal("server_error", "The mail server refused this change.");
}

export interface MailFlags {
  isRead?: boolean;
  isFlagged?: boolean;
  isImportant?: boolean;
}

/** Undefined flags stay unchanged. Returns the mail as it is afterwards. */
export async function updateMailFlags(
  mailbox: ConnectedMailbox,
  location: MailLocation,
  { isRead, isFlagged, isImportant }: MailFlags,
): Promise<EmailMessage> {
  const { client, hasLabels } = mailbox;
  await mailbox.openFolder(location.folder);
  const flagChanges = [
    { flag: "\\Seen", isSet: isRead },
    { flag: "\\Flagged", isSet: isFlagged },
    { flag: importantFlag(mailbox), isSet: isImportant, useLabels: hasLabels },
  ];
  for (const { flag, isSet, useLabels } of flagChanges) {
    if (isSet === undefined) continue;
    const options = { uid: true, useLabels };
    checkNotRefused(
      isSet
        ? await client.messageFlagsAdd(String(location.uid), [flag], options)
        : await client.messageFlagsRemove(String(location.uid), [flag], options),
    );
  }
  return readMailSummary(mailbox, location);
}

/**
 * Opens the folder of a mail, and refuses if the mail isn't there any more. Mail servers report no error when a missing
 * mail is moved or deleted.
 */
async function openFolderWithMail(mailbox: ConnectedMailbox, { folder, uid }: MailLocation): Promise<void> {
  await mailbox.reopenFolder(folder);
  if (!(await mailbox.client.fetchOne(String(uid), { uid: true }, { uid: true })))
    throw createMailNotFoundRefusal();
}

async function moveMail(
  mailbox: ConnectedMailbox,
  location: MailLocation,
  targetFolder: EmailFolder,
): Promise<void> {
  const { folder, uid } = location;
  await openFolderWithMail(mailbox, location);
  if (folder === targetFolder) return;
  checkNotRefused(
    await mailbox.client.messageMove(String(uid), mailbox.getFolderPathOrThrow(targetFolder), { uid: true }),
  );
}

/** Removes a mail from the inbox. It stays in "All Mail". */
export async function archiveMail(mailbox: ConnectedMailbox, location: MailLocation): Promise<void> {
  if (location.folder !== "All Mail" || !mailbox.hasLabels) return moveMail(mailbox, location, "All Mail");
  await openFolderWithMail(mailbox, location);
  const options = { uid: true, useLabels: true };
  checkNotRefused(await mailbox.client.messageFlagsRemove(String(location.uid), ["\\Inbox"], options));
}

export const moveToTrash = (mailbox: ConnectedMailbox, location: MailLocation): Promise<void> =>
  moveMail(mailbox, location, "Trash");

function checkInTrash({ folder }: MailLocation): void {
  if (folder !== "Trash") throw new Refusal("conflict", "This message isn't in Trash. Delete it first.");
}

export async function restoreFromTrash(mailbox: ConnectedMailbox, location: MailLocation): Promise<void> {
  checkInTrash(location);
  await moveMail(mailbox, location, "INBOX");
}

export async function deleteMailPermanently(
  mailbox: ConnectedMailbox,
  location: MailLocation,
): Promise<void> {
  checkInTrash(location);
  await openFolderWithMail(mailbox, location);
  checkNotRefused(await mailbox.client.messageDelete(String(location.uid), { uid: true }));
}
