import { Refusal } from "@server/store/refusal";
import type { EmailFolder } from "@/contract/constants/emailMessages";
import type { EmailMessage } from "@/contract/emailMessages";
import type { OpenMailbox } from "./mailbox";
import { gone, importantIn, type Place, readListed } from "./messages";

/** The mail client answers with false what the server refuses. */
function checkAccepted(isDone: unknown): void {
  if (!isDone) throw new Refusal("server_error", "The mail server refused this change.");
}

export interface Marks {
  isRead?: boolean;
  isFlagged?: boolean;
  isImportant?: boolean;
}

/** Marks a mail, and says what it is like then. */
export async function markMail(
  mailbox: OpenMailbox,
  place: Place,
  { isRead, isFlagged, isImportant }: Marks,
): Promise<EmailMessage> {
  const { client, hasLabels } = mailbox;
  await mailbox.open(place.folder);
  const marks = [
    { flag: "\\Seen", is: isRead },
    { flag: "\\Flagged", is: isFlagged },
    { flag: importantIn(mailbox), is: isImportant, useLabels: hasLabels },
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
  return readListed(mailbox, place);
}

/** Opens a mail's folder. To move what another program has taken away succeeds, as far as mail servers are concerned. */
async function openAt(mailbox: OpenMailbox, { folder, uid }: Place): Promise<void> {
  await mailbox.openAnew(folder);
  if (!(await mailbox.client.fetchOne(String(uid), { uid: true }, { uid: true }))) throw gone();
}

async function move(mailbox: OpenMailbox, place: Place, to: EmailFolder): Promise<void> {
  const { folder, uid } = place;
  await openAt(mailbox, place);
  if (folder === to) return;
  checkAccepted(await mailbox.client.messageMove(String(uid), mailbox.getPathOrThrow(to), { uid: true }));
}

/** Takes a mail out of the inbox. It stays in "All Mail". */
export async function archiveMail(mailbox: OpenMailbox, place: Place): Promise<void> {
  if (place.folder !== "All Mail" || !mailbox.hasLabels) return move(mailbox, place, "All Mail");
  await openAt(mailbox, place);
  const options = { uid: true, useLabels: true };
  checkAccepted(await mailbox.client.messageFlagsRemove(String(place.uid), ["\\Inbox"], options));
}

export const throwAway = (mailbox: OpenMailbox, place: Place): Promise<void> => move(mailbox, place, "Trash");

function checkInTrash({ folder }: Place): void {
  if (folder !== "Trash") throw new Refusal("conflict", "This message isn't in Trash. Delete it first.");
}

export async function restoreMail(mailbox: OpenMailbox, place: Place): Promise<void> {
  checkInTrash(place);
  await move(mailbox, place, "INBOX");
}

/** Nothing brings it back. */
export async function destroyMail(mailbox: OpenMailbox, place: Place): Promise<void> {
  checkInTrash(place);
  await openAt(mailbox, place);
  checkAccepted(await mailbox.client.messageDelete(String(place.uid), { uid: true }));
}
