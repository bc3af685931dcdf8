import type { Invoice } from "@/contract/invoices";
import type { Task } from "@/contract/tasks";
import { sumRupees } from "@/rules/invoices/money";

type BilledTask = Pick<Task, "id" | "invoiceLineItemId">;

/** Finds the lines of an invoice that bill a task. Either the line or the task contains the other one's id. */
const findTaskLines = ({ id, invoiceLineItemId }: BilledTask, { lineItems }: Invoice) =>
  lineItems.filter((line) => line.taskId === id || line.id === invoiceLineItemId);

/** The invoices and proformas that bill a task, each with the task's amount before tax. */
export const findTaskInvoices = (task: BilledTask, invoices: readonly Invoice[]) =>
  invoices.flatMap((invoice) => {
    const lines = findTaskLines(task, invoice);
    if (lines.length === 0) return [];
    const billedFor = lines.map(({ description }) => description).join(", ");
    return { ...invoice, billedFor, amount: sumRupees(lines.map(({ amount }) => amount)) };
  });

export type TaskInvoice = ReturnType<typeof findTaskInvoices>[number];

/** The amount billed for a task before tax. Converted proformas are left out, because their invoice is included. */
export const taskRevenue = (invoices: readonly Pick<TaskInvoice, "status" | "amount">[]): number =>
  sumRupees(invoices.filter(({ status }) => status !== "converted").map(({ amount }) => amount));

/** The invoice that contains the task's invoice line. */
export const findBillingInvoice = ({ invoiceLineItemId }: BilledTask, invoices: readonly Invoice[] = []) =>
  invoices.find(({ lineItems }) => lineItems.some(({ id }) => id === invoiceLineItemId));
