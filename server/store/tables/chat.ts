import type { ChatAttachment } from "@/contract/chat";
import type { ChatConversationKind, ChatMessageKind } from "@/contract/choices/chat";
import { own, table } from "./table";

export interface ConversationRecord {
  /** A client's group has his id. It is there for as long as he is, and kept once something was done in it. */
  id: string;
  kind: ChatConversationKind;
  /** The client whom a contact takes part for. Colleagues among themselves talk about all of them. */
  clientId: string | null;
  /** Who talks directly. Who takes part in a client's group follows from his records. */
  memberIds: string[];
  /** How far each member has come. Who isn't named has joined since the last message, and missed none. */
  progress: Record<string, Progress>;
  /** Who its contacts were when it began, for those whose records have changed since: a successor may get one. */
  contacts?: Record<string, KnownContact>;
  /** Its messages are numbered from 1 on, deleted ones included. */
  messageCount: number;
  lastMessageId: string | null;
  /** When the last message was posted, or the conversation opened. */
  activeAt: string;
}

export interface KnownContact {
  name: string;
  address: string;
}

/** The last message, by number, that a member's window got, and that the member read. */
export interface Progress {
  delivered: number;
  read: number;
  /**
   * The last message before he joined, which counts as read by him, though he may never have seen it: a client's contact
   * doesn't.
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
  /** The attachment's id once more, to find the message by. */
  attachmentId: string | null;
  replyToMessageId: string | null;
  /** Tasks that are shown as cards. What a client's contact asks for has one, once it was made. */
  taskIds?: string[];
  /** The service that a client's contact asks for. */
  requestedServiceId?: string | null;
  createdAt: string;
  deletedAt: string | null;
}

/** Chat has live events of its own, and stands in no log. */
export const chatTables = {
  conversations: table(own<ConversationRecord>(), {
    of: { clientId: "clients" },
    noun: null,
    lists: ["memberIds"],
    order: "-activeAt",
    resource: null,
  }),
  messages: table(own<MessageRecord>(), {
    noun: null,
    find: ["conversationId", "attachmentId"],
    order: "-number",
    resource: null,
  }),
};
