import type { Invoice } from "@/contract/invoices";

const DAY_MS = 24 * 60 * 60 * 1000;
const SETTLED = ["paid", "converted", "draft"];

export const isReceivable = ({ balance, status }: Pick<Invoice, "balance" | "status">) =>
  balance > 0 && !SETTLED.includes(status);

/** How many days a due date lies back. A day that can't be read isn't late. */
export const daysOverdue = (dueDate: string, today: string): number =>
  Math.max(0, Math.floor((Date.parse(today) - Date.parse(dueDate)) / DAY_MS)) || 0;
