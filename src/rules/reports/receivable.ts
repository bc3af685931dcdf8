import type { Invoice } from "@/contract/invoices";

const DAY_MS = 24 * 60 * 60 * 1000;
const NOT_RECEIVABLE = ["paid", "converted", "draft"];

export const isReceivable = ({ balance, status }: Pick<Invoice, "balance" | "status">) =>
  balance > 0 && !NOT_RECEIVABLE.includes(status);

/** The number of days since the due date. 0 for future and unreadable dates. */
export const daysOverdue = (dueDate: string, today: string): number =>
  Math.max(0, Math.floor((Date.parse(today) - Date.parse(dueDate)) / DAY_MS)) || 0;
