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

/** Archived conversations show among themselves only. */
export function matchesFilter(conversation: ChatConversation, filter: FilterId): boolean {
  if (filter === "archived" || conversation.archived) return filter === "archived" && !!conversation.archived;
  if (filter === "unread") return isUnread(conversation);
  if (filter === "clients") return conversation.kind === "client_group";
  return filter === "all" || conversation.kind === "direct";
}

const lastAt = ({ lastMessage }: ChatConversation) => lastMessage?.createdAt ?? "";

/** The latest first, and those without a message at the end. */
export function byRecency(one: ChatConversation, other: ChatConversation): number {
  const [first, second] = [lastAt(one), lastAt(other)];
  return first === second ? 0 : first < second ? 1 : -1;
}

export function emptyText(filter: FilterId, isSearching: boolean): string {
  if (isSearching) return "No conversations found.";
  if (filter === "unread") return "You are all caught up.";
  return filter === "archived" ? "No archived conversations." : "No conversations yet.";
}

/** The last message in one line. Notifications have room for more. */
export function previewText({ lastMessage }: ChatConversation): string {
  if (!lastMessage) return "No messages yet";
  const { kind, body, attachment, task, serviceRequest } = lastMessage;
  if (serviceRequest) return `Service request: ${serviceRequest.serviceName}`;
  if (kind === "attachment") return `📎 ${attachment?.originalName ?? "Attachment"}`;
  if (kind === "voice") return "🎤 Voice message";
  return task ? `Tagged task: ${task.name}` : (body ?? "");
}

/** "6:05 PM" for today, "Dec 21" for earlier. */
export function formatTimestamp(instant: string, today: string): string {
  const day = toLocalDay(instant);
  return day === today ? formatTime(instant) : formatDayOfMonth(day);
}

/** Kavlo's own conversation brings the news of the day, and takes no answers. */
export const isNews = ({ participants }: ChatConversation): boolean =>
  participants.some(({ userId }) => userId === KAVLO_SENDER.id);

/** Whether the user talks to one person, who is there or not. */
export const isWithPerson = (conversation: ChatConversation): boolean =>
  conversation.kind === "direct" && !isNews(conversation);

/** Whom the user talks to. In a client's group that is whoever comes first. */
export const otherParticipant = ({ participants }: ChatConversation, userId?: string) =>
  participants.find((participant) => participant.userId !== userId);

export const conversationAvatarInitials = (conversation: ChatConversation, userId?: string): string =>
  conversation.kind === "client_group"
    ? businessInitials(conversation.title)
    : (otherParticipant(conversation, userId)?.initials ?? "?");
