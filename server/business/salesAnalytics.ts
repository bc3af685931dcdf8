import type { Firm } from "@server/store/firm";
import { mapInSlices } from "@server/store/mapInSlices";
import type { Invoice, InvoiceLineItem } from "@/contract/invoices";
import { sumRupees } from "@/rules/invoices/money";
import { createInvoiceDescriber, describeInvoices } from "./invoices";

/** Issued tax invoices that are dated from one day to another, both included. */
export const listIssuedInvoices = (
  firm: Firm,
  from: string,
  to: string,
  today: string,
  billingOrgId?: string,
) =>
  describeInvoices(
    firm,
    firm.list("invoices", { documentType: "invoice", billingOrgId, issueDate: [from, to] }),
    today,
  ).filter(({ status }) => status !== "draft");

/** What clients owe for issued tax invoices of all years, in rupees. */
export async function outstandingAmount(firm: Firm, today: string, billingOrgId?: string): Promise<number> {
  await Promise.all([firm.preload("invoices"), firm.preload("payments")]);
  const documents = firm.list("invoices", { documentType: "invoice", billingOrgId });
  const invoices = await mapInSlices(documents, createInvoiceDescriber(firm, documents, today));
  return sumRupees(invoices.flatMap(({ status, balance }) => (status === "draft" ? [] : balance)));
}

export const percentage = (part: number, whole: number): number =>
  whole === 0 ? 0 : Math.round((part / whole) * 1000) / 10;

export interface BilledLine extends InvoiceLineItem {
  clientId: string;
}
export const listInvoiceLines = (invoices: readonly Invoice[]): BilledLine[] =>
  invoices.flatMap(({ clientId, lineItems }) => lineItems.map((line) => ({ clientId, ...line })));

export const compareByRevenue = (one: { revenue: number }, other: { revenue: number }): number =>
  other.revenue - one.revenue;

export const revenueBeforeTax = (lines: readonly Pick<InvoiceLineItem, "amount">[]): number =>
  sumRupees(lines.map(({ amount }) => amount));

/** Returns a function that finds the name and the first assignee of a task that is billed in one of these `lines`. */
export function createTaskNameAndAssigneeFinder(
  firm: Firm,
  lines: readonly BilledLine[],
): (taskId?: string) => { name?: string; assigneeId?: string } {
  const id = new Set(lines.flatMap(({ taskId }) => taskId ?? []));
  const tasks = firm.detailsByIdWhere("tasks", { id }, "name", "assigneeIds");
  return (taskId = "") => {
    const task = tasks.get(taskId);
    return { name: task?.name, assigneeId: task?.assigneeIds[0] };
  };
}
