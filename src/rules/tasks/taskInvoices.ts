import type { Invoice } from "@/contract/invoices";
import type { Task } from "@/contract/tasks";
import { sumRupees } from "@/rules/invoices/money";

type Billed = Pick<Task, "id" | "invoiceLineItemId">;

/** The lines of a document that bill a task. */
const linesFor = ({ id, invoiceLineItemId }: Billed, { lineItems }: Invoice) =>
  lineItems.filter((line) => line.taskId === id || line.id === invoiceLineItemId);

/** The documents that bill a task, each with what it takes for it before tax. */
export const findTaskInvoices = (task: Billed, invoices: readonly Invoice[]) =>
  invoices.flatMap((invoice) => {
    const lines = linesFor(task, invoice);
    if (lines.length === 0) return [];
    const billedFor = lines.map(({ description }) => description).join(", ");
    return { ...invoice, billedFor, amount: sumRupees(lines.map(({ amount }) => amount)) };
  });

export type TaskInvoice = ReturnType<typeof findTaskInvoices>[number];

/** What a task brings in, before tax. A converted proforma is counted in the invoice made from it. */
export const taskRevenue = (invoices: readonly Pick<TaskInvoice, "status" | "amount">[]): number =>
  sumRupees(invoices.filter(({ status }) => status !== "converted").map(({ amount }) => amount));

/** The document whose line the task is billed by. */
export const findBillingInvoice = ({ invoiceLineItemId }: Billed, invoices: readonly Invoice[] = []) =>
  invoices.find(({ lineItems }) => lineItems.some(({ id }) => id === invoiceLineItemId));
