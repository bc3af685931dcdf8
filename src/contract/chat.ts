import {
  CHAT_ATTACHMENT_KINDS,
  CHAT_CONVERSATION_KINDS,
  CHAT_MESSAGE_KINDS,
  CHAT_MESSAGE_STATUSES,
  CHAT_PARTICIPANT_TYPES,
  MAX_MESSAGE_LENGTH,
} from "./constants/chat";
import {
  boolean,
  coercedInteger,
  emptyOutputSchema,
  fileContentSchema,
  type Infer,
  idSchema,
  integer,
  itemsSchema,
  listOf,
  object,
  oneOf,
  text,
  uploadFields,
  uuid,
} from "./fields";
import { get, post } from "./operation";
import { createTaskFromServiceRequestInputSchema, taskSchema } from "./tasks";

const chatAttachmentKindSchema = oneOf(CHAT_ATTACHMENT_KINDS);
export const chatMessageStatusSchema = oneOf(CHAT_MESSAGE_STATUSES);
const chatParticipantTypeSchema = oneOf(CHAT_PARTICIPANT_TYPES);

export const chatParticipantSchema = object({
  /** The id of a staff member or, if `type` is "contact", of a client's contact. */
  userId: uuid(),
  type: chatParticipantTypeSchema,
  displayName: text(),
  initials: text(),
  /** Whether the participant was online when the list was read. Live events report later changes. */
  online: boolean(),
});
export type ChatParticipant = Infer<typeof chatParticipantSchema>;

export const chatAttachmentSchema = object({
  id: uuid(),
  originalName: text(),
  mimeType: text(),
  sizeBytes: integer(),
  kind: chatAttachmentKindSchema,
  /** The length of a voice note. Null for other files. */
  durationSeconds: integer().nullable(),
});
export type ChatAttachment = Infer<typeof chatAttachmentSchema>;

/** A task that is shown as a card in a message. */
export const chatTaskTagSchema = object({
  id: uuid(),
  name: text(),
  status: text(),
  clientName: text(),
  serviceName: text(),
  targetDate: text().nullable(),
});
export type ChatTaskTag = Infer<typeof chatTaskTagSchema>;

export const chatMessageSchema = object({
  id: uuid(),
  conversationId: uuid(),
  senderId: uuid(),
  senderType: chatParticipantTypeSchema,
  senderDisplayName: text(),
  kind: oneOf(CHAT_MESSAGE_KINDS),
  /** Mentions are written as "@" and the staff member's display name. */
  body: text().nullable(),
  attachment: chatAttachmentSchema.nullable(),
  /** The task that the sender has tagged, or that was created from `serviceRequest`. */
  task: chatTaskTagSchema.nullable(),
  /** The tasks in a daily digest, which is a message that the server writes. */
  tasks: listOf(chatTaskTagSchema).optional(),
  /** The service that a client's contact requests with this message. */
  serviceRequest: object({ serviceId: uuid(), serviceName: text() }).nullable().optional(),
  replyToMessageId: uuid().nullable(),
  /** Always in the same format, because messages are sorted by this text. */
  createdAt: text(),
  editedAt: text().nullable(),
  /** A deleted message stays in the conversation, but without its body, attachment and task. */
  deletedAt: text().nullable(),
  /** The delivery status, as it is shown to the sender. */
  status: chatMessageStatusSchema,
});
export type ChatMessage = Infer<typeof chatMessageSchema>;

/** A conversation as the caller sees it. */
export const chatConversationSchema = object({
  id: uuid(),
  kind: oneOf(CHAT_CONVERSATION_KINDS),
  clientId: uuid().nullable(),
  title: text(),
  participants: listOf(chatParticipantSchema),
  lastMessage: chatMessageSchema.nullable(),
  unreadCount: integer(),
  archived: boolean().optional(),
});
export type ChatConversation = Infer<typeof chatConversationSchema>;

export const listChatConversationsOutputSchema = itemsSchema(chatConversationSchema);
export const getOrCreateDirectConversationInputSchema = object({ userId: uuid() });

export const listChatMessagesQuerySchema = object({
  conversationId: uuid(),
  /** Returns the messages before the one with this id. If absent, returns the newest messages. */
  before: text({ max: 500 }).nullable().optional(),
  limit: coercedInteger({ min: 1, max: 200 }).default(50),
});
/** The messages are sorted from oldest to newest. */
export const listChatMessagesOutputSchema = object({ items: listOf(chatMessageSchema), hasMore: boolean() });

export const sendChatMessageInputSchema = object({
  conversationId: uuid(),
  body: text({ min: 1, max: MAX_MESSAGE_LENGTH }).nullable().optional(),
  taskId: uuid().nullable().optional(),
  replyToMessageId: uuid().nullable().optional(),
});
export const uploadChatAttachmentInputSchema = object({
  conversationId: uuid(),
  ...uploadFields,
  kind: chatAttachmentKindSchema,
  durationSeconds: integer({ min: 0 }).nullable().optional(),
});
/** Marks all messages up to and including `messageId` as read. */
export const markChatReadInputSchema = object({ conversationId: uuid(), messageId: uuid() });
export const deleteChatMessageInputSchema = object({ messageId: uuid() });
/** Archives the conversation only for the caller. */
export const setChatConversationArchivedInputSchema = object({ conversationId: uuid(), archived: boolean() });

export const chatOperations = {
  "chat.createTaskFromServiceRequest": post(
    "/v1/chat/messages/service-request/create-task",
    createTaskFromServiceRequestInputSchema,
    taskSchema,
  ),
  "chat.listConversations": get(
    "/v1/chat/conversations",
    emptyOutputSchema,
    listChatConversationsOutputSchema,
  ),
  "chat.getOrCreateDirectConversation": post(
    "/v1/chat/conversations/direct",
    getOrCreateDirectConversationInputSchema,
    chatConversationSchema,
  ),
  "chat.listMessages": get("/v1/chat/messages", listChatMessagesQuerySchema, listChatMessagesOutputSchema),
  "chat.sendMessage": post("/v1/chat/messages", sendChatMessageInputSchema, chatMessageSchema),
  "chat.uploadAttachment": post("/v1/chat/attachments", uploadChatAttachmentInputSchema, chatMessageSchema),
  "chat.getAttachment": get("/v1/chat/attachments/detail", idSchema, fileContentSchema),
  "chat.markRead": post("/v1/chat/read", markChatReadInputSchema, emptyOutputSchema),
  "chat.deleteMessage": post("/v1/chat/messages/delete", deleteChatMessageInputSchema, emptyOutputSchema),
  "chat.setArchived": post(
    "/v1/chat/conversations/archive",
    setChatConversationArchivedInputSchema,
    emptyOutputSchema,
  ),
};
