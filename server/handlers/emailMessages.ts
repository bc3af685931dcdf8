import { defineHandlers, type MemberRequest } from "@server/api/defineHandlers";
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

/** Does something with the mail that a client names. */
function withMail<T>(
  request: MemberRequest,
  id: string,
  run: (mailbox: ConnectedMailbox, place: MailLocation) => Promise<T>,
  options?: MailboxTaskOptions,
): Promise<T> {
  const place = parseMailId(id);
  return runInOwnMailbox(request, place.accountId, (mailbox) => run(mailbox, place), options);
}

const change = (run: (mailbox: ConnectedMailbox, place: MailLocation) => Promise<void>) => ({
  right: "member" as const,
  run: async (request: MemberRequest, { id }: { id: string }) => {
    await withMail(request, id, run);
    return {};
  },
});

export const emailMessages = defineHandlers<typeof emailMessageOperations>({
  "emailMessages.list": {
    right: "member",
    run: (request, query) =>
      runInOwnMailbox(request, query.accountId, (mailbox) => listMails(mailbox, query), {
        cancelsWaiting: query.search ? "search" : undefined,
      }),
  },
  "emailMessages.get": {
    right: "member",
    run: (request, { id }) => withMail(request, id, readMail),
  },
  "emailMessages.thread": {
    right: "member",
    run: async (request, { id }) => ({
      items: await withMail(request, id, readThread, { cancelsWaiting: "message" }),
    }),
  },
  "emailMessages.send": {
    right: "member",
    run: async (request, { accountId, bodyHtml, attachments, ...letter }) => {
      const { firm, caller, clock } = request;
      const account = getOwnMailboxOrThrow(request, accountId);
      const written = await encodeMail({
        ...letter,
        from: { name: account.displayName ?? caller.displayName, address: account.emailAddress },
        html: bodyHtml,
        attachments: attachments?.map(({ filename, contentType, base64Data }) => ({
          fileName: filename,
          mimeType: contentType,
          base64Data,
        })),
        date: clock.now(),
      });
      await sendFromMailbox(request, firm, account, written);
      return { messageId: written.messageId };
    },
  },
  "emailMessages.updateFlags": {
    right: "member",
    run: (request, { id, ...marks }) =>
      withMail(request, id, (mailbox, place) => updateMailFlags(mailbox, place, marks)),
  },
  "emailMessages.archive": change(archiveMail),
  "emailMessages.delete": change(moveToTrash),
  "emailMessages.permanentDelete": change(deleteMailPermanently),
  "emailMessages.restore": change(restoreFromTrash),
  "emailMessages.attachment": {
    right: "member",
    run: (request, { id, index }) =>
      withMail(request, id, (mailbox, place) => readAttachment(mailbox, place, index), {
        usesOwnConnection: true,
      }),
  },
  "emailMessages.folderCounts": {
    right: "member",
    run: async (request, { accountId }) => ({
      folders: await runInOwnMailbox(request, accountId, countMails, { isLowPriority: true }),
    }),
  },
});
