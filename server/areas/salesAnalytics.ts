import {
  type BilledLine,
  billedBetween,
  costsOf,
  highestFirst,
  linesOf,
  percentOf,
  revenueOf,
  tasksBilledBy,
} from "@server/business/salesAnalytics";
import { answers } from "@server/door/answers";
import type { Firm } from "@server/store/firm";
import type { People } from "@server/store/sight";
import { toPaisa } from "@/contract/rupees";
import type { SalesRevenueBreakdownRow, salesAnalyticsOperations } from "@/contract/salesAnalytics";
import { groupedBy } from "@/rules/groupedBy";
import { sumOf } from "@/rules/invoices/money";

const monthOf = (day: string) => day.slice(0, 7);
/** "2026-04" to "2027-03" */
const monthsOf = (fy: number) =>
  Array.from({ length: 12 }, (_, index) => new Date(Date.UTC(fy, 3 + index)).toISOString().slice(0, 7));

/** Revenue by the records of one table, the highest first, and what belongs to none of them under `nobodys`. */
function breakdown(
  lines: readonly BilledLine[],
  idOf: (line: BilledLine) => string | undefined,
  names: ReadonlyMap<string, string>,
  nobodys: string,
): SalesRevenueBreakdownRow[] {
  return [...groupedBy(lines, (line) => idOf(line) ?? null)]
    .map(([id, group]) => ({ id, label: names.get(id ?? "") ?? nobodys, revenue: revenueOf(group) }))
    .sort(highestFirst);
}

const profitOf = (revenue: number, cost: number) => {
  const profit = toPaisa(revenue - cost);
  return { revenue, cost, profit, marginPercent: percentOf(profit, revenue) };
};

/** The billed tasks with what they brought in and cost. */
function billedTasks(
  firm: Firm,
  lines: readonly BilledLine[],
  taskOf: ReturnType<typeof tasksBilledBy>,
  people: People,
) {
  const byTask = groupedBy(
    lines.filter(({ taskId }) => taskId),
    ({ taskId }) => taskId as string,
  );
  const costOf = costsOf(firm, new Set(byTask.keys()), people);
  const [clients, staff] = [firm.names("clients"), firm.names("staff")];
  return [...byTask]
    .map(([taskId, billed]) => {
      const [{ clientId }] = billed;
      const { name = null, assigneeId = null } = taskOf(taskId);
      return {
        taskId,
        taskName: name,
        clientId,
        clientName: clients.get(clientId) ?? null,
        assigneeId,
        assigneeName: staff.get(assigneeId ?? "") ?? null,
        ...profitOf(revenueOf(billed), costOf(taskId)),
      };
    })
    .sort(highestFirst);
}

export const salesAnalytics = answers<typeof salesAnalyticsOperations>({
  "salesAnalytics.dashboard": {
    right: "invoices:view",
    run: ({ firm, clock }, { fy, billingOrgId }) => {
      const [from, to] = [`${fy}-04-01`, `${fy + 1}-03-31`];
      const invoices = billedBetween(firm, from, to, clock.today(), billingOrgId);
      const receipts = firm.list("payments", { billingOrgId, paymentDate: [from, to] });
      const billedIn = groupedBy(invoices, ({ issueDate }) => monthOf(issueDate));
      const receivedIn = groupedBy(receipts, ({ paymentDate }) => monthOf(paymentDate));
      const monthlyTrend = monthsOf(fy).map((month) => {
        const issued = billedIn.get(month) ?? [];
        return {
          month,
          billed: sumOf(issued.map(({ totalPayable }) => totalPayable)),
          collected: sumOf((receivedIn.get(month) ?? []).map(({ amount }) => amount)),
          outstanding: sumOf(issued.map(({ balance }) => balance)),
        };
      });
      const totalOf = (figure: "billed" | "collected" | "outstanding") =>
        sumOf(monthlyTrend.map((month) => month[figure]));
      const totalBilled = totalOf("billed");
      const lines = linesOf(invoices);
      const taskOf = tasksBilledBy(firm, lines);
      return {
        fy,
        statCards: {
          totalBilled,
          totalCollected: totalOf("collected"),
          totalOutstanding: totalOf("outstanding"),
          activeClients: new Set(invoices.map(({ clientId }) => clientId)).size,
          avgInvoice: toPaisa(totalBilled / (invoices.length || 1)),
        },
        monthlyTrend,
        collectionRateByMonth: monthlyTrend.map(({ month, billed, collected }) => ({
          month,
          rate: percentOf(collected, billed),
        })),
        revenueByService: breakdown(
          lines,
          ({ serviceId }) => serviceId,
          firm.names("services"),
          "No service",
        ),
        revenueByClient: breakdown(lines, ({ clientId }) => clientId, firm.names("clients"), "No client"),
        revenueByTeamMember: breakdown(
          lines,
          ({ taskId }) => taskOf(taskId).assigneeId,
          firm.names("staff"),
          "Unassigned",
        ),
      };
    },
  },
  "salesAnalytics.profitability": {
    right: "reports:view",
    run: ({ firm, clock, within }, { from, to }) => {
      const people = within();
      const billed = linesOf(billedBetween(firm, from, to, clock.today()));
      const taskOf = tasksBilledBy(firm, billed);
      // What a task has cost tells what its people earn.
      const lines = billed.filter(
        ({ taskId }) => people === "all" || people.has(taskOf(taskId).assigneeId ?? ""),
      );
      const tasks = billedTasks(firm, lines, taskOf, people);
      const costOf = (rows: typeof tasks = []) => sumOf(rows.map(({ cost }) => cost));
      const tasksOfClient = groupedBy(tasks, ({ clientId }) => clientId);
      const clients = firm.names("clients");
      const { revenue, cost, profit, marginPercent } = profitOf(revenueOf(lines), costOf(tasks));
      return {
        from,
        to,
        statCards: { totalRevenue: revenue, totalCost: cost, totalProfit: profit, marginPercent },
        byClient: [...groupedBy(lines, ({ clientId }) => clientId)]
          .map(([id, billed]) => ({
            id,
            label: clients.get(id) ?? "",
            ...profitOf(revenueOf(billed), costOf(tasksOfClient.get(id))),
          }))
          .sort(highestFirst),
        byTeamMember: [...groupedBy(tasks, ({ assigneeId }) => assigneeId)]
          .map(([id, rows]) => ({
            id,
            label: rows[0].assigneeName ?? "Unassigned",
            ...profitOf(sumOf(rows.map((row) => row.revenue)), costOf(rows)),
          }))
          .sort(highestFirst),
        tasks,
      };
    },
  },
});
