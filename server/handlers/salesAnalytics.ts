import { defineHandlers } from "@server/api/defineHandlers";
import { listProfitEntries, type ProfitEntry } from "@server/business/profitability";
import {
  type BilledLine,
  compareByRevenue,
  createBilledTaskFinder,
  listInvoiceLines,
  listIssuedInvoices,
  outstandingAmount,
  percentage,
  revenueBeforeTax,
} from "@server/business/salesAnalytics";
import { roundToPaise } from "@/contract/rupees";
import type { SalesRevenueBreakdownRow, salesAnalyticsOperations } from "@/contract/salesAnalytics";
import { groupBy } from "@/rules/groupBy";
import { sumRupees } from "@/rules/invoices/money";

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
  return [...groupBy(lines, (line) => idOf(line) ?? null)]
    .map(([id, group]) => ({ id, label: names.get(id ?? "") ?? nobodys, revenue: revenueBeforeTax(group) }))
    .sort(compareByRevenue);
}

const profitOf = (revenue: number, cost: number) => {
  const profit = roundToPaise(revenue - cost);
  return { revenue, cost, profit, marginPercent: percentage(profit, revenue) };
};

/** What some of the work came to, by whatever it is grouped. */
const profitIn = (yields: readonly ProfitEntry[]) =>
  profitOf(sumRupees(yields.map(({ revenue }) => revenue)), sumRupees(yields.map(({ cost }) => cost)));

export const salesAnalytics = defineHandlers<typeof salesAnalyticsOperations>({
  "salesAnalytics.dashboard": {
    right: "invoices:view",
    run: async ({ firm, clock }, { fy, billingOrgId }) => {
      const totalOutstanding = await outstandingAmount(firm, clock.today(), billingOrgId);
      const [from, to] = [`${fy}-04-01`, `${fy + 1}-03-31`];
      const invoices = listIssuedInvoices(firm, from, to, clock.today(), billingOrgId);
      const receipts = firm.list("payments", { billingOrgId, paymentDate: [from, to] });
      const billedIn = groupBy(invoices, ({ issueDate }) => monthOf(issueDate));
      const receivedIn = groupBy(receipts, ({ paymentDate }) => monthOf(paymentDate));
      const monthlyTrend = monthsOf(fy).map((month) => {
        const issued = billedIn.get(month) ?? [];
        return {
          month,
          billed: sumRupees(issued.map(({ totalPayable }) => totalPayable)),
          collected: sumRupees((receivedIn.get(month) ?? []).map(({ amount }) => amount)),
          outstanding: sumRupees(issued.map(({ balance }) => balance)),
        };
      });
      const totalOf = (figure: "billed" | "collected") =>
        sumRupees(monthlyTrend.map((month) => month[figure]));
      const totalBilled = totalOf("billed");
      const lines = listInvoiceLines(invoices);
      const taskOf = createBilledTaskFinder(firm, lines);
      return {
        fy,
        statCards: {
          totalBilled,
          totalCollected: totalOf("collected"),
          totalOutstanding,
          activeClients: new Set(invoices.map(({ clientId }) => clientId)).size,
          avgInvoice: roundToPaise(totalBilled / (invoices.length || 1)),
        },
        monthlyTrend,
        collectionRateByMonth: monthlyTrend.map(({ month, billed, collected }) => ({
          month,
          rate: percentage(collected, billed),
        })),
        revenueByService: breakdown(
          lines,
          ({ serviceId }) => serviceId,
          firm.namesById("services"),
          "No service",
        ),
        revenueByClient: breakdown(lines, ({ clientId }) => clientId, firm.namesById("clients"), "No client"),
        revenueByTeamMember: breakdown(
          lines,
          ({ taskId }) => taskOf(taskId).assigneeId,
          firm.namesById("staff"),
          "Unassigned",
        ),
      };
    },
  },
  "salesAnalytics.profitability": {
    right: "reports:view",
    run: (request, { from, to }) => {
      const { firm } = request;
      const yields = listProfitEntries(request, [from, to]);
      const [clients, staff] = [firm.namesById("clients"), firm.namesById("staff")];
      const { revenue, cost, profit, marginPercent } = profitIn(yields);
      const work = yields.filter(({ memberId }) => memberId !== undefined);
      const byTask = groupBy(
        work.filter(({ taskId }) => taskId),
        ({ taskId = "" }) => taskId,
      );
      const tasks = firm.detailsByIdWhere("tasks", { id: new Set(byTask.keys()) }, "name");
      return {
        from,
        to,
        statCards: { totalRevenue: revenue, totalCost: cost, totalProfit: profit, marginPercent },
        byClient: [...groupBy(yields, ({ clientId }) => clientId)]
          .map(([id, all]) => ({ id, label: clients.get(id) ?? "", ...profitIn(all) }))
          .sort(compareByRevenue),
        byTeamMember: [...groupBy(work, ({ memberId = null }) => memberId)]
          .map(([id, all]) => ({ id, label: staff.get(id ?? "") ?? "Unassigned", ...profitIn(all) }))
          .sort(compareByRevenue),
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
          .sort(compareByRevenue),
      };
    },
  },
});
