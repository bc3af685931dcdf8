import type { Invoice } from "@/contract/invoices";
import type { Task } from "@/contract/tasks";
import { sumRupees } from "@/rules/invoices/money";
import { isOpen } from "@/rules/tasks/isOpen";

/** Totals of the tasks and invoices of all clients in a group. */
export function clientGroupFigures(
  tasks: readonly Pick<Task, "status" | "startDate" | "targetDate">[],
  invoices: readonly Pick<Invoice, "documentType" | "status" | "balance">[],
  today: string,
) {
  const open = tasks.filter(isOpen);
  const unpaid = invoices.filter(
    ({ documentType, status, balance }) => documentType === "invoice" && status !== "draft" && balance > 0,
  );
  return {
    openTasks: open.length,
    overdueTasks: open.filter(({ targetDate, startDate }) => (targetDate || startDate) < today).length,
    outstandingAmount: sumRupees(unpaid.map(({ balance }) => balance)),
    unpaidInvoiceCount: unpaid.length,
  };
}
