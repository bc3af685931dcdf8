import type { EmailMessage } from "@/contract/emailMessages";
import type { SidebarFolder } from "./folders";

const DAY_MS = 24 * 60 * 60 * 1000;

export const QUICK_FILTERS = [
  { id: "unread", label: "Unread" },
  { id: "today", label: "Today" },
  { id: "week", label: "Last Week" },
] as const;
export type QuickFilter = (typeof QUICK_FILTERS)[number]["id"];

export function matchesQuickFilter(
  { isRead, sentAt }: EmailMessage,
  filter: QuickFilter | undefined,
  now: number,
) {
  if (!filter) return true;
  if (filter === "unread") return !isRead;
  return sentAt !== undefined && now - Date.parse(sentAt) <= (filter === "today" ? 1 : 7) * DAY_MS;
}

/** The name that the list shows for a message: its sender, or its first recipient in "Sent" and "Drafts". */
export function displayPartyFor(message: EmailMessage, folder: SidebarFolder): string {
  const { fromName, fromAddress, toAddresses } = message;
  const recipient = folder === "Sent" || folder === "Drafts" ? toAddresses.split(",")[0].trim() : "";
  if (!recipient) return fromName || fromAddress;
  return /^(.*)<[^>]+>$/.exec(recipient)?.[1].trim() || recipient;
}

/** New mail shifts the following pages, so the last message of a page may also be the first of the next one. */
export const removeDuplicates = (messages: EmailMessage[]): EmailMessage[] => [
  ...new Map(messages.map((message) => [message.id, message])).values(),
];
