import type { ChatConversation } from "@/contract/chat";
import { KAVLO_SENDER } from "@/contract/constants/chat";
import { formatDayOfMonth, toLocalDay } from "@/ui/kit/dates";
import { businessInitials } from "@/ui/kit/text";
import { formatTime } from "@/ui/modules/chat/times";

export const FILTERS = [
  { id: "all", label: "All" },
  { id: "unread", label: "Unread" },
  { id: "clients", label: "Clients" },
  { id: "direct", label: "Direct" },
  { id: "archived", label: "Archived" },
] as const;
export type FilterId = (typeof FILTERS)[number]["id"];

export const isUnread = ({ unreadCount }: ChatConversation): boolean => unreadCount > 0;

/** Archived conversations only match the filter "archived". */
export function matchesFilter(conversation: ChatConversation, filter: FilterId): boolean {
  if (filter === "archived" || conversation.archived) return filter === "archived" && !!conversation.archived;
  if (filter === "unread") return isUnread(conversation);
  if (filter === "clients") return conversation.kind === "client_group";
  return filter === "all" || conversation.kind === "direct";
}

const lastMessageTime = ({ lastMessage }: ChatConversation) => lastMessage?.createdAt ?? "";

/** Sorts conversations by their last message, latest first. Those without a message come last. */
export function byRecency(first: ChatConversation, second: ChatConversation): number {
  const [firstTime, secondTime] = [lastMessageTime(first), lastMessageTime(second)];
  return firstTime === secondTime ? 0 : firstTime < secondTime ? 1 : -1;
}

export function emptyText(filter: FilterId, isSearching: boolean): string {
  if (isSearching) return "No conversations found.";
  if (filter === "unread") return "You are all caught up.";
  return filter === "archived" ? "No archived conversations." : "No conversations yet.";
}

/** The last message as one line of text. Desktop notifications have their own texts. */
export function previewText({ lastMessage }: ChatConversation): string {
  if (!lastMessage) return "No messages yet";
  const { kind, body, attachment, task, serviceRequest } = lastMessage;
  if (serviceRequest) return `Service request: ${serviceRequest.serviceName}`;
  if (kind === "attachment") return `📎 ${attachment?.originalName ?? "Attachment"}`;
  if (kind === "voice") return "🎤 Voice message";
  return task ? `Tagged task: ${task.name}` : (body ?? "");
}

/** "6:05 PM" for today, "Dec 21" for other days. */
export function formatTimestamp(timestamp: string, today: string): string {
  const day = toLocalDay(timestamp);
  return day === today ? formatTime(timestamp) : formatDayOfMonth(day);
}

/** Whether Kavlo itself writes in the conversation, for example its daily summary. Users can't answer there. */
export const isConversationWithKavlo = ({ participants }: ChatConversation): boolean =>
  participants.some(({ userId }) => userId === KAVLO_SENDER.id);

/** False for client groups and for the conversation with Kavlo. */
export const isOneToOne = (conversation: ChatConversation): boolean =>
  conversation.kind === "direct" && !isConversationWithKavlo(conversation);

/** In a client group, returns the first of the other participants. */
export const otherParticipant = ({ participants }: ChatConversation, userId?: string) =>
  participants.find((participant) => participant.userId !== userId);

export const conversationAvatarInitials = (conversation: ChatConversation, userId?: string): string =>
  conversation.kind === "client_group"
    ? businessInitials(conversation.title)
    : (otherParticipant(conversation, userId)?.initials ?? "?");
