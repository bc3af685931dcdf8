import type { Firm } from "@server/store/firm";
import type { People } from "@server/store/sight";
import type { Invoice, InvoiceLineItem } from "@/contract/invoices";
import { toPaisa } from "@/contract/rupees";
import { minuteOfDay } from "@/contract/shifts";
import { sumOf } from "@/rules/invoices/money";
import { describeInvoices } from "./invoices";
import { staffEver } from "./staff";

/** The tax invoices that are out, dated from one day to another. */
export const billedBetween = (firm: Firm, from: string, to: string, today: string, billingOrgId?: string) =>
  describeInvoices(
    firm,
    firm.list("invoices", { documentType: "invoice", billingOrgId, issueDate: [from, to] }),
    today,
  ).filter(({ status }) => status !== "draft");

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

/**
 * What each task has cost: the hours that these people logged, at what they cost, and what was spent on it. Somebody
 * else's only hour would tell what he earns.
 */
export function costsOf(
  { whole }: Firm,
  taskIds: ReadonlySet<string>,
  people: People,
): (taskId: string) => number {
  const costs = new Map<string, number>();
  const add = (taskId: string, cost: number) => costs.set(taskId, (costs.get(taskId) ?? 0) + cost);
  const hourly = new Map(
    staffEver(whole, people).map(({ id, employee }) => [id, Number(employee?.profile.costPerHour ?? 0)]),
  );
  for (const { taskId, userId, startTime, endTime } of whole.list("timesheet", { taskId: taskIds })) {
    if (taskId)
      add(taskId, ((minuteOfDay(endTime) - minuteOfDay(startTime)) / 60) * (hourly.get(userId) ?? 0));
  }
  for (const { taskId, amount, status } of whole.list("taskExpenses", { taskId: taskIds })) {
    if (status !== "Rejected") add(taskId, amount);
  }
  return (taskId) => toPaisa(costs.get(taskId) ?? 0);
}
