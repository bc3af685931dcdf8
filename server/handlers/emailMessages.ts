import { defineHandlers, type StaffRequest } from "@server/api/defineHandlers";
import { getOwnMailboxOrThrow, runInOwnMailbox, sendFromMailbox } from "@server/business/mailboxes";
import { encodeMail } from "@server/mail/encodeMail";
import type { ConnectedMailbox, MailboxTaskOptions } from "@server/mail/mailboxQueue";
import {
  countMails,
  listMails,
  type MailLocation,
  parseMailId,
  readAttachment,
  readMail,
  readThread,
} from "@server/mail/readMails";
import {
  archiveMail,
  deleteMailPermanently,
  moveToTrash,
  restoreFromTrash,
  updateMailFlags,
} from "@server/mail/updateMails";
import type { emailMessageOperations } from "@/contract/emailMessages";

/** Calls `run` with the caller's mailbox and the location of the mail with this id. */
function runWithMail<T>(
  request: StaffRequest,
  id: string,
  run: (mailbox: ConnectedMailbox, location: MailLocation) => Promise<T>,
  options?: MailboxTaskOptions,
): Promise<T> {
  const location = parseMailId(id);
  return runInOwnMailbox(request, location.accountId, (mailbox) => run(mailbox, location), options);
}

const createMailActionHandler = (
  run: (mailbox: ConnectedMailbox, location: MailLocation) => Promise<void>,
) => ({
  right: "anyStaff" as const,
  run: async (request: StaffRequest, { id }: { id: string }) => {
    await runWithMail(request, id, run);
    return {};
  },
});

export const emailMessages = defineHandlers<typeof emailMessageOperations>({
  "emailMessages.list": {
    right: "anyStaff",
    run: (request, query) =>
      runInOwnMailbox(request, query.accountId, (mailbox) => listMails(mailbox, query), {
        cancelsWaiting: query.search ? "search" : undefined,
      }),
  },
  "emailMessages.get": {
    right: "anyStaff",
    run: (request, { id }) => runWithMail(request, id, readMail),
  },
  "emailMessages.thread": {
    right: "anyStaff",
    run: async (request, { id }) => ({
      items: await runWithMail(request, id, readThread, { cancelsWaiting: "message" }),
    }),
  },
  "emailMessages.send": {
    right: "anyStaff",
    run: async (request, { accountId, bodyHtml, attachments, ...mail }) => {
      const { firm, caller, clock } = request;
      const account = getOwnMailboxOrThrow(request, accountId);
      const encodedMail = await encodeMail({
        ...mail,
        from: { name: account.displayName ?? caller.displayName, address: account.emailAddress },
        html: bodyHtml,
        attachments: attachments?.map(({ filename, contentType, base64Data }) => ({
          fileName: filename,
          mimeType: contentType,
          base64Data,
        })),
        date: clock.now(),
      });
      await sendFromMailbox(request, firm, account, encodedMail);
      return { messageId: encodedMail.messageId };
    },
  },
  "emailMessages.updateFlags": {
    right: "anyStaff",
    run: (request, { id, ...flags }) =>
      runWithMail(request, id, (mailbox, location) => updateMailFlags(mailbox, location, flags)),
  },
  "emailMessages.archive": createMailActionHandler(archiveMail),
  "emailMessages.delete": createMailActionHandler(moveToTrash),
  "emailMessages.permanentDelete": createMailActionHandler(deleteMailPermanently),
  "emailMessages.restore": createMailActionHandler(restoreFromTrash),
  "emailMessages.attachment": {
    right: "anyStaff",
    run: (request, { id, index }) =>
      runWithMail(request, id, (mailbox, location) => readAttachment(mailbox, location, index), {
        usesOwnConnection: true,
      }),
  },
  "emailMessages.folderCounts": {
    right: "anyStaff",
    run: async (request, { accountId }) => ({
      folders: await runInOwnMailbox(request, accountId, countMails, { isLowPriority: true }),
    }),
  },
});
