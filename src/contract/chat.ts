import {
  CHAT_ATTACHMENT_KINDS,
  CHAT_CONVERSATION_KINDS,
  CHAT_MESSAGE_KINDS,
  CHAT_MESSAGE_STATUSES,
  CHAT_PARTICIPANT_TYPES,
  LONGEST_MESSAGE,
} from "./choices/chat";
import {
  boolean,
  coercedInteger,
  emptyOutputSchema,
  fileContentSchema,
  idSchema,
  integer,
  itemsOf,
  listOf,
  object,
  oneOf,
  type Read,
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
  /** A contact's own id where `type` is "contact". */
  userId: uuid(),
  type: chatParticipantTypeSchema,
  displayName: text(),
  initials: text(),
  /** When the list was read; live events tell what changes. */
  online: boolean(),
});
export type ChatParticipant = Read<typeof chatParticipantSchema>;

export const chatAttachmentSchema = object({
  id: uuid(),
  originalName: text(),
  mimeType: text(),
  sizeBytes: integer(),
  kind: chatAttachmentKindSchema,
  /** Of a voice note. */
  durationSeconds: integer().nullable(),
});
export type ChatAttachment = Read<typeof chatAttachmentSchema>;

/** A task's card inside a message. */
export const chatTaskTagSchema = object({
  id: uuid(),
  name: text(),
  status: text(),
  clientName: text(),
  serviceName: text(),
  targetDate: text().nullable(),
});
export type ChatTaskTag = Read<typeof chatTaskTagSchema>;

export const chatMessageSchema = object({
  id: uuid(),
  conversationId: uuid(),
  senderId: uuid(),
  senderType: chatParticipantTypeSchema,
  senderDisplayName: text(),
  kind: oneOf(CHAT_MESSAGE_KINDS),
  /** Mentions stand in it as "@" and the member's display name. */
  body: text().nullable(),
  attachment: chatAttachmentSchema.nullable(),
  /** The task that was tagged, or that was made of a service request. */
  task: chatTaskTagSchema.nullable(),
  /** The cards of the daily digest, which the server writes. */
  tasks: listOf(chatTaskTagSchema).optional(),
  /** The service that a client's contact asks for. */
  serviceRequest: object({ serviceId: uuid(), serviceName: text() }).nullable().optional(),
  replyToMessageId: uuid().nullable(),
  /** In one form throughout, since messages are ordered by this text. */
  createdAt: text(),
  editedAt: text().nullable(),
  /** A deleted message keeps its place and loses body, attachment and task. */
  deletedAt: text().nullable(),
  /** Means something to the sender only. */
  status: chatMessageStatusSchema,
});
export type ChatMessage = Read<typeof chatMessageSchema>;

/** A conversation as its caller sees it. */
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
export type ChatConversation = Read<typeof chatConversationSchema>;

export const listChatConversationsOutputSchema = itemsOf(chatConversationSchema);
export const getOrCreateDirectConversationInputSchema = object({ userId: uuid() });

export const listChatMessagesQuerySchema = object({
  conversationId: uuid(),
  /** Asks for the messages before it; none for the newest. */
  before: text({ max: 500 }).nullable().optional(),
  limit: coercedInteger({ min: 1, max: 200 }).default(50),
});
/** Oldest first. */
export const listChatMessagesOutputSchema = object({ items: listOf(chatMessageSchema), hasMore: boolean() });

export const sendChatMessageInputSchema = object({
  conversationId: uuid(),
  body: text({ min: 1, max: LONGEST_MESSAGE }).nullable().optional(),
  taskId: uuid().nullable().optional(),
  replyToMessageId: uuid().nullable().optional(),
});
export const uploadChatAttachmentInputSchema = object({
  conversationId: uuid(),
  ...uploadFields,
  kind: chatAttachmentKindSchema,
  durationSeconds: integer({ min: 0 }).nullable().optional(),
});
/** Read up to and including the message. */
export const markChatReadInputSchema = object({ conversationId: uuid(), messageId: uuid() });
export const deleteChatMessageInputSchema = object({ messageId: uuid() });
/** For the caller alone. */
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
