import type { EmailMessage } from "@/contract/emailMessages";
import type { SidebarFolder } from "./folders";

const DAY_MS = 24 * 60 * 60 * 1000;

export const QUICK_FILTERS = [
  { id: "unread", label: "Unread" },
  { id: "today", label: "Today" },
  { id: "week", label: "Last Week" },
] as const;
export type QuickFilter = (typeof QUICK_FILTERS)[number]["id"];

export function passesFilter({ isRead, sentAt }: EmailMessage, filter: QuickFilter | undefined, now: number) {
  if (!filter) return true;
  if (filter === "unread") return !isRead;
  return sentAt !== undefined && now - Date.parse(sentAt) <= (filter === "today" ? 1 : 7) * DAY_MS;
}

/** Whose name stands in the list: who wrote it, or to whom one wrote oneself. */
export function displayPartyFor(message: EmailMessage, folder: SidebarFolder): string {
  const { fromName, fromAddress, toAddresses } = message;
  const receiver = folder === "Sent" || folder === "Drafts" ? toAddresses.split(",")[0].trim() : "";
  if (!receiver) return fromName || fromAddress;
  return /^(.*)<[^>]+>$/.exec(receiver)?.[1].trim() || receiver;
}

/** Mail that arrives between two pages shifts them: the last of one is then the first of the next as well. */
export const eachOnce = (messages: EmailMessage[]): EmailMessage[] => [
  ...new Map(messages.map((message) => [message.id, message])).values(),
];
