import { type Yield, yieldsBetween } from "@server/business/profitability";
import {
  type BilledLine,
  billedBetween,
  highestFirst,
  linesOf,
  outstandingOf,
  percentOf,
  revenueOf,
  tasksBilledBy,
} from "@server/business/salesAnalytics";
import { answers } from "@server/door/answers";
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

/** What some of the work came to, by whatever it is grouped. */
const profitIn = (yields: readonly Yield[]) =>
  profitOf(sumOf(yields.map(({ revenue }) => revenue)), sumOf(yields.map(({ cost }) => cost)));

export const salesAnalytics = answers<typeof salesAnalyticsOperations>({
  "salesAnalytics.dashboard": {
    right: "invoices:view",
    run: async ({ firm, clock }, { fy, billingOrgId }) => {
      const totalOutstanding = await outstandingOf(firm, clock.today(), billingOrgId);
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
      const totalOf = (figure: "billed" | "collected") => sumOf(monthlyTrend.map((month) => month[figure]));
      const totalBilled = totalOf("billed");
      const lines = linesOf(invoices);
      const taskOf = tasksBilledBy(firm, lines);
      return {
        fy,
        statCards: {
          totalBilled,
          totalCollected: totalOf("collected"),
          totalOutstanding,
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
    run: (request, { from, to }) => {
      const { firm } = request;
      const yields = yieldsBetween(request, [from, to]);
      const [clients, staff] = [firm.names("clients"), firm.names("staff")];
      const { revenue, cost, profit, marginPercent } = profitIn(yields);
      const work = yields.filter(({ memberId }) => memberId !== undefined);
      const byTask = groupedBy(
        work.filter(({ taskId }) => taskId),
        ({ taskId = "" }) => taskId,
      );
      const tasks = firm.detailsOf("tasks", { id: new Set(byTask.keys()) }, "name");
      return {
        from,
        to,
        statCards: { totalRevenue: revenue, totalCost: cost, totalProfit: profit, marginPercent },
        byClient: [...groupedBy(yields, ({ clientId }) => clientId)]
          .map(([id, all]) => ({ id, label: clients.get(id) ?? "", ...profitIn(all) }))
          .sort(highestFirst),
        byTeamMember: [...groupedBy(work, ({ memberId = null }) => memberId)]
          .map(([id, all]) => ({ id, label: staff.get(id ?? "") ?? "Unassigned", ...profitIn(all) }))
          .sort(highestFirst),
        tasks: [...byTask]
          .map(([taskId, all]) => {
            const [{ clientId, memberId: assigneeId = null }] = all;
            return {
              taskId,
              taskName: tasks.get(taskId)?.name ?? null,
              clientId,
              clientName: clients.get(clientId) ?? null,
              assigneeId,
              assigneeName: staff.get(assigneeId ?? "") ?? null,
              ...profitIn(all),
            };
          })
          .sort(highestFirst),
      };
    },
  },
});
