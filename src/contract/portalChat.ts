import {
  chatConversationSchema,
  chatMessageSchema,
  listChatConversationsOutputSchema,
  listChatMessagesOutputSchema,
  listChatMessagesQuerySchema,
  markChatReadInputSchema,
  sendChatMessageInputSchema,
  uploadChatAttachmentInputSchema,
} from "./chat";
import { emptyOutputSchema, fileContentSchema, object, uuid } from "./fields";
import { get, post } from "./operation";
import { portalClientQuerySchema, portalRecordQuerySchema } from "./portal";

export const portalGetOrCreateDirectInputSchema = object({
  clientId: uuid(),
  /** The staff member to chat with. */
  userId: uuid(),
});
export const portalListMessagesQuerySchema = object({
  ...listChatMessagesQuerySchema.shape,
  clientId: uuid(),
});
export const portalSendChatMessageInputSchema = object({
  ...sendChatMessageInputSchema.shape,
  clientId: uuid(),
  /** The service that the contact requests. `body` is then a note about the request. */
  requestedServiceId: uuid().nullable().optional(),
});
export const portalMarkChatReadInputSchema = object({ ...markChatReadInputSchema.shape, clientId: uuid() });
export const portalUploadChatAttachmentInputSchema = object({
  ...uploadChatAttachmentInputSchema.shape,
  clientId: uuid(),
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
