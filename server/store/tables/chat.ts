import type { ChatAttachment } from "@/contract/chat";
import type { ChatConversationKind, ChatMessageKind } from "@/contract/constants/chat";
import { serverOnly, table } from "./table";

export interface ConversationRecord {
  /**
   * A client's group chat has the client's id. Every client has one, but it is stored only after something has happened
   * in it.
   */
  id: string;
  kind: ChatConversationKind;
  /**
   * The client of a group chat, or of a direct conversation with the client's contact. Null for conversations among
   * staff members.
   */
  clientId: string | null;
  /**
   * The participants of a direct conversation. Empty for a client's group, whose participants depend on the client's
   * staff and contacts.
   */
  memberIds: string[];
  /**
   * How far each participant has received and read the messages. Participants without an entry joined after the last
   * message.
   */
  progress: Record<string, MessageProgress>;
  /**
   * The original names and addresses of contacts whose records have changed since the conversation began, by contact
   * id. They show whether a record now belongs to a successor, who may not read the earlier messages.
   */
  contacts?: Record<string, ContactSnapshot>;
  /** Also the number of the last message: messages are numbered from 1, and deleted ones are included. */
  messageCount: number;
  lastMessageId: string | null;
  /** When the last message was sent or, without messages, when the conversation was started. */
  activeAt: string;
}

export interface ContactSnapshot {
  name: string;
  address: string;
}

/** The numbers of the last messages that a participant's app has received and that the participant has read. */
export interface MessageProgress {
  delivered: number;
  read: number;
  /**
   * The number of the last message before the participant joined. It counts as read, but a client's contact can't see
   * it or earlier ones.
   */
  joinedAt?: number;
  archived: boolean;
}

export interface MessageRecord {
  id: string;
  conversationId: string;
  number: number;
  senderId: string;
  kind: ChatMessageKind;
  body: string | null;
  attachment: ChatAttachment | null;
  /** The id from `attachment`, repeated here so that the message can be found by it. */
  attachmentId: string | null;
  replyToMessageId: string | null;
  /**
   * Tasks that the message shows as cards. A contact's request for a service gets one once the task has been created.
   */
  taskIds?: string[];
  /** The service that a client's contact requests with this message. */
  requestedServiceId?: string | null;
  createdAt: string;
  deletedAt: string | null;
}

/** No `resource` and no `noun`: chat sends its own events and isn't in the audit log. */
export const chatTables = {
  conversations: table(serverOnly<ConversationRecord>(), {
    parents: { clientId: "clients" },
    noun: null,
    lists: ["memberIds"],
    order: "-activeAt",
    resource: null,
  }),
  messages: table(serverOnly<MessageRecord>(), {
    noun: null,
    indexes: ["conversationId", "attachmentId"],
    order: "-number",
    resource: null,
  }),
};
