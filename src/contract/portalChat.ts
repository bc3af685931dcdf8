import {
  chatAttachmentKindSchema,
  chatConversationSchema,
  chatMessageSchema,
  listChatConversationsOutputSchema,
  listChatMessagesOutputSchema,
} from "./chat";
import {
  coercedInteger,
  emptyOutputSchema,
  fileContentSchema,
  integer,
  object,
  text,
  uploadFields,
  uuid,
} from "./fields";
import { get, post } from "./operation";
import { portalClientQuerySchema, portalRecordQuerySchema } from "./portal";

export const portalGetOrCreateDirectInputSchema = object({
  clientId: uuid(),
  /** The member of staff to chat with. */
  userId: uuid(),
});
export const portalListMessagesQuerySchema = object({
  clientId: uuid(),
  conversationId: uuid(),
  /** The cursor of older messages. */
  before: text({ max: 500 }).nullable().optional(),
  limit: coercedInteger({ min: 1, max: 200 }).default(50),
});
export const portalSendChatMessageInputSchema = object({
  clientId: uuid(),
  conversationId: uuid(),
  /** With a requested service, the note beside it. */
  body: text({ min: 1, max: 4000 }).nullable().optional(),
  /** A task tagged in the message. */
  taskId: uuid().nullable().optional(),
  replyToMessageId: uuid().nullable().optional(),
  /** A service of the catalogue that the contact asks for. */
  requestedServiceId: uuid().nullable().optional(),
});
export const portalMarkChatReadInputSchema = object({
  clientId: uuid(),
  conversationId: uuid(),
  messageId: uuid(),
});
export const portalUploadChatAttachmentInputSchema = object({
  clientId: uuid(),
  conversationId: uuid(),
  ...uploadFields,
  kind: chatAttachmentKindSchema,
  /** How long a voice message is. */
  durationSeconds: integer({ min: 0 }).nullable().optional(),
});

export const portalChatOperations = {
  "portalChat.getConversation": get(
    "/v1/portal/chat/conversation",
    portalClientQuerySchema,
    chatConversationSchema,
  ),
  "portalChat.listConversations": get(
    "/v1/portal/chat/conversations",
    portalClientQuerySchema,
    listChatConversationsOutputSchema,
  ),
  "portalChat.getOrCreateDirect": post(
    "/v1/portal/chat/conversations/direct",
    portalGetOrCreateDirectInputSchema,
    chatConversationSchema,
  ),
  "portalChat.listMessages": get(
    "/v1/portal/chat/messages",
    portalListMessagesQuerySchema,
    listChatMessagesOutputSchema,
  ),
  "portalChat.sendMessage": post(
    "/v1/portal/chat/messages",
    portalSendChatMessageInputSchema,
    chatMessageSchema,
  ),
  "portalChat.markRead": post("/v1/portal/chat/read", portalMarkChatReadInputSchema, emptyOutputSchema),
  "portalChat.uploadAttachment": post(
    "/v1/portal/chat/attachments",
    portalUploadChatAttachmentInputSchema,
    chatMessageSchema,
  ),
  "portalChat.getAttachment": get(
    "/v1/portal/chat/attachments/detail",
    portalRecordQuerySchema,
    fileContentSchema,
  ),
};
