import { EMAIL_FOLDERS, EMAIL_PSEUDO_FOLDERS, MAX_MAIL_LENGTH } from "./constants/emailMessages";
import { FILE_LIMITS } from "./constants/files";
import {
  base64,
  boolean,
  coercedBoolean,
  coercedInteger,
  email,
  emptyOutputSchema,
  type Infer,
  integer,
  itemsSchema,
  listOf,
  mapOf,
  number,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const emailAttachmentSchema = object({
  /** The position in the message's attachment list. Attachments have no id. */
  index: integer({ min: 0 }),
  filename: text().optional(),
  contentType: text(),
  /** In bytes. */
  size: number(),
});
export type EmailAttachment = Infer<typeof emailAttachmentSchema>;

export const emailMessageSchema = object({
  /** The server creates this id from the mailbox, the folder and `uid`, because it doesn't store messages. */
  id: text(),
  accountId: uuid(),
  folder: text(),
  uid: number(),
  /** The Message-Id header. A reply sends it as `inReplyTo`. */
  messageId: text().optional(),
  fromAddress: text(),
  fromName: text().optional(),
  /** Where replies should go, if not to `fromAddress`. Written like `toAddresses`. */
  replyToAddresses: text().optional(),
  /** All recipients, separated by commas. Each is an address, or a name and the address in angle brackets. */
  toAddresses: text(),
  ccAddresses: text().optional(),
  subject: text(),
  snippet: text().optional(),
  bodyText: text().optional(),
  /** Includes the inline images. */
  bodyHtml: text().optional(),
  isRead: boolean(),
  isFlagged: boolean(),
  isImportant: boolean(),
  hasAttachments: boolean(),
  /** Absent in lists, because the server doesn't read whole messages for them. */
  attachments: listOf(emailAttachmentSchema).optional(),
  sentAt: text().optional(),
});
export type EmailMessage = Infer<typeof emailMessageSchema>;

/** `idSchema` doesn't fit here, because the id of a message isn't a UUID. */
export const getEmailMessageInputSchema = object({ id: text() });

export const listEmailMessagesQuerySchema = object({
  accountId: uuid(),
  folder: oneOf(EMAIL_FOLDERS).default("INBOX"),
  search: text({ max: 200 }).optional(),
  /** If present, `folder` is ignored. */
  pseudoFolder: oneOf(EMAIL_PSEUDO_FOLDERS).optional(),
  /** Has no effect, because the server always reads lists from the mailbox. */
  refresh: coercedBoolean().default(false),
  limit: coercedInteger({ min: 1, max: 100 }).default(25),
  /** The number of newest messages to skip. */
  offset: coercedInteger({ min: 0 }).default(0),
});
export const listEmailMessagesOutputSchema = object({
  items: listOf(emailMessageSchema),
  hasMore: boolean(),
});

const sendEmailAttachmentSchema = object({
  filename: text({ min: 1, max: 255 }),
  contentType: text({ min: 1, max: 200 }),
  // Allows a file of about 18 MB, because mail providers limit a message to 25 MB.
  base64Data: base64(FILE_LIMITS.mailAttachment),
});
export const sendEmailInputSchema = object({
  accountId: uuid(),
  to: listOf(email(), { min: 1 }),
  cc: listOf(email()).optional(),
  bcc: listOf(email()).optional(),
  subject: text({ max: 500 }),
  bodyHtml: text({ max: MAX_MAIL_LENGTH }),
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
/** The keys of `folders` are `EMAIL_FOLDERS` and `EMAIL_PSEUDO_FOLDERS`. */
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
    itemsSchema(emailMessageSchema),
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
