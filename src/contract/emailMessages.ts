import { EMAIL_FOLDERS, EMAIL_PSEUDO_FOLDERS, LONGEST_MAIL } from "./choices/emailMessages";
import { FILE_LIMITS } from "./choices/files";
import {
  base64,
  boolean,
  coercedBoolean,
  coercedInteger,
  email,
  emptyOutputSchema,
  integer,
  itemsOf,
  listOf,
  mapOf,
  number,
  object,
  oneOf,
  type Read,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const emailAttachmentSchema = object({
  /** Its place in the message's list, and the only handle there is. */
  index: integer({ min: 0 }),
  filename: text().optional(),
  contentType: text(),
  /** In bytes. */
  size: number(),
});
export type EmailAttachment = Read<typeof emailAttachmentSchema>;

export const emailMessageSchema = object({
  /** Made by the server from mailbox, folder and `uid`: messages are read live and never stored. */
  id: text(),
  accountId: uuid(),
  folder: text(),
  uid: number(),
  /** The Message-Id header, which a reply sends back as `inReplyTo`. */
  messageId: text().optional(),
  fromAddress: text(),
  fromName: text().optional(),
  /** Where the sender wants his answers, if elsewhere: written as the recipients are. */
  replyToAddresses: text().optional(),
  /** All recipients, separated by commas, each an address or a name with its address in angle brackets. */
  toAddresses: text(),
  ccAddresses: text().optional(),
  subject: text(),
  snippet: text().optional(),
  bodyText: text().optional(),
  /** Holds its inline images. */
  bodyHtml: text().optional(),
  isRead: boolean(),
  isFlagged: boolean(),
  isImportant: boolean(),
  hasAttachments: boolean(),
  /** Left out in lists, which don't read messages in full. */
  attachments: listOf(emailAttachmentSchema).optional(),
  sentAt: text().optional(),
});
export type EmailMessage = Read<typeof emailMessageSchema>;

/** A message's id is text of the server's own making, unlike every other id. */
export const getEmailMessageInputSchema = object({ id: text() });

export const listEmailMessagesQuerySchema = object({
  accountId: uuid(),
  folder: oneOf(EMAIL_FOLDERS).default("INBOX"),
  search: text({ max: 200 }).optional(),
  /** Takes the place of `folder`. */
  pseudoFolder: oneOf(EMAIL_PSEUDO_FOLDERS).optional(),
  /** Without effect, since every list is read live. */
  refresh: coercedBoolean().default(false),
  limit: coercedInteger({ min: 1, max: 100 }).default(25),
  /** How many of the newest messages to skip. */
  offset: coercedInteger({ min: 0 }).default(0),
});
export const listEmailMessagesOutputSchema = object({
  items: listOf(emailMessageSchema),
  hasMore: boolean(),
});

const sendEmailAttachmentSchema = object({
  filename: text({ min: 1, max: 255 }),
  contentType: text({ min: 1, max: 200 }),
  // About 18 MB of file, since mail providers take 25 MB a message.
  base64Data: base64(FILE_LIMITS.mailAttachment),
});
export const sendEmailInputSchema = object({
  accountId: uuid(),
  to: listOf(email(), { min: 1 }),
  cc: listOf(email()).optional(),
  bcc: listOf(email()).optional(),
  subject: text({ max: 500 }),
  bodyHtml: text({ max: LONGEST_MAIL }),
  inReplyTo: text().optional(),
  attachments: listOf(sendEmailAttachmentSchema, { max: 10 }).optional(),
});
export const sendEmailOutputSchema = object({ messageId: text().optional() });

export const updateEmailFlagsInputSchema = object({
  id: text(),
  isRead: boolean().optional(),
  isFlagged: boolean().optional(),
  isImportant: boolean().optional(),
});

export const getEmailAttachmentInputSchema = object({ id: text(), index: coercedInteger({ min: 0 }) });
export const getEmailAttachmentOutputSchema = object({
  filename: text().optional(),
  contentType: text(),
  base64Data: text(),
});

const emailFolderCountSchema = object({ total: number(), unread: number() });
export const getEmailFolderCountsQuerySchema = object({ accountId: uuid() });
/** By the names of folders and pseudo-folders. */
export const getEmailFolderCountsOutputSchema = object({ folders: mapOf(emailFolderCountSchema) });

export const emailMessageOperations = {
  "emailMessages.list": get(
    "/v1/email/messages",
    listEmailMessagesQuerySchema,
    listEmailMessagesOutputSchema,
  ),
  "emailMessages.get": get("/v1/email/messages/detail", getEmailMessageInputSchema, emailMessageSchema),
  "emailMessages.send": post("/v1/email/messages/send", sendEmailInputSchema, sendEmailOutputSchema),
  "emailMessages.updateFlags": post(
    "/v1/email/messages/flags",
    updateEmailFlagsInputSchema,
    emailMessageSchema,
  ),
  "emailMessages.thread": get(
    "/v1/email/messages/thread",
    getEmailMessageInputSchema,
    itemsOf(emailMessageSchema),
  ),
  "emailMessages.archive": post("/v1/email/messages/archive", getEmailMessageInputSchema, emptyOutputSchema),
  "emailMessages.delete": post("/v1/email/messages/delete", getEmailMessageInputSchema, emptyOutputSchema),
  "emailMessages.permanentDelete": post(
    "/v1/email/messages/permanent-delete",
    getEmailMessageInputSchema,
    emptyOutputSchema,
  ),
  "emailMessages.restore": post("/v1/email/messages/restore", getEmailMessageInputSchema, emptyOutputSchema),
  "emailMessages.attachment": get(
    "/v1/email/messages/attachment",
    getEmailAttachmentInputSchema,
    getEmailAttachmentOutputSchema,
  ),
  "emailMessages.folderCounts": get(
    "/v1/email/messages/folder-counts",
    getEmailFolderCountsQuerySchema,
    getEmailFolderCountsOutputSchema,
  ),
};
