import type { ChatAttachment } from "@/contract/chat";
import type { ChatConversationKind, ChatMessageKind } from "@/contract/choices/chat";
import { own, table } from "./table";

export interface ConversationRecord {
  id: string;
  kind: ChatConversationKind;
  memberIds: string[];
  /** How far each member has come. */
  progress: Record<string, Progress>;
  /** Its messages are numbered from 1 on, deleted ones included. */
  messageCount: number;
  /** When the last message was posted, or the conversation opened. */
  activeAt: string;
}

/** The last message, by number, that a member's window got, and that the member read. */
export interface Progress {
  delivered: number;
  read: number;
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
  createdAt: string;
  deletedAt: string | null;
}

/** Chat has live events of its own, and stands in no log. */
export const chatTables = {
  conversations: table(own<ConversationRecord>(), {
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
