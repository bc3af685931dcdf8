import type { Firm } from "@server/store/firm";
import { inTurns } from "@server/store/turns";
import type { Invoice, InvoiceLineItem } from "@/contract/invoices";
import { sumOf } from "@/rules/invoices/money";
import { describeInvoices, invoiceDescriber } from "./invoices";

/** The tax invoices that are out, dated from one day to another. */
export const billedBetween = (firm: Firm, from: string, to: string, today: string, billingOrgId?: string) =>
  describeInvoices(
    firm,
    firm.list("invoices", { documentType: "invoice", billingOrgId, issueDate: [from, to] }),
    today,
  ).filter(({ status }) => status !== "draft");

/** What clients owe for all that is out, of whatever year. */
export async function outstandingOf(firm: Firm, today: string, billingOrgId?: string): Promise<number> {
  await Promise.all([firm.readAhead("invoices"), firm.readAhead("payments")]);
  const documents = firm.list("invoices", { documentType: "invoice", billingOrgId });
  const invoices = await inTurns(documents, invoiceDescriber(firm, documents, today));
  return sumOf(invoices.flatMap(({ status, balance }) => (status === "draft" ? [] : balance)));
}

/** Per cent with one decimal; 0 of nothing. */
export const percentOf = (part: number, whole: number): number =>
  whole === 0 ? 0 : Math.round((part / whole) * 1000) / 10;

export interface BilledLine extends InvoiceLineItem {
  clientId: string;
}
export const linesOf = (invoices: readonly Invoice[]): BilledLine[] =>
  invoices.flatMap(({ clientId, lineItems }) => lineItems.map((line) => ({ clientId, ...line })));

export const highestFirst = (one: { revenue: number }, other: { revenue: number }): number =>
  other.revenue - one.revenue;

/** Before tax. */
export const revenueOf = (lines: readonly Pick<InvoiceLineItem, "amount">[]): number =>
  sumOf(lines.map(({ amount }) => amount));

/** What the billed tasks are called, and whose work they were: the first who is asked for it. */
export function tasksBilledBy(firm: Firm, lines: readonly BilledLine[]) {
  const id = new Set(lines.flatMap(({ taskId }) => taskId ?? []));
  const tasks = firm.detailsOf("tasks", { id }, "name", "assigneeIds");
  return (taskId = "") => {
    const task = tasks.get(taskId);
    return { name: task?.name, assigneeId: task?.assigneeIds[0] };
  };
}
