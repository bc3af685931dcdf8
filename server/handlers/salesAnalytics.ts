import { defineHandlers } from "@server/api/defineHandlers";
import { listProfitEntries, type ProfitEntry } from "@server/business/profitability";
import {
  type BilledLine,
  compareByRevenue,
  createTaskNameAndAssigneeFinder,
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
/** Returns "2026-04" to "2027-03" for 2026. */
const monthsOfFinancialYear = (fy: number) =>
  Array.from({ length: 12 }, (_, index) => new Date(Date.UTC(fy, 3 + index)).toISOString().slice(0, 7));

/**
 * Sums the revenue by service, client or staff member, highest first. `getId` returns the id by which a line is
 * grouped.
 */
function revenueBreakdown(
  lines: readonly BilledLine[],
  getId: (line: BilledLine) => string | undefined,
  names: ReadonlyMap<string, string>,
  labelWithoutRecord: string,
): SalesRevenueBreakdownRow[] {
  return [...groupBy(lines, (line) => getId(line) ?? null)]
    .map(([id, group]) => ({
      id,
      label: names.get(id ?? "") ?? labelWithoutRecord,
      revenue: revenueBeforeTax(group),
    }))
    .sort(compareByRevenue);
}

const calculateProfit = (revenue: number, cost: number) => {
  const profit = roundToPaise(revenue - cost);
  return { revenue, cost, profit, marginPercent: percentage(profit, revenue) };
};

const sumProfitEntries = (entries: readonly ProfitEntry[]) =>
  calculateProfit(
    sumRupees(entries.map(({ revenue }) => revenue)),
    sumRupees(entries.map(({ cost }) => cost)),
  );

export const salesAnalytics = defineHandlers<typeof salesAnalyticsOperations>({
  "salesAnalytics.dashboard": {
    right: "invoices:view",
    run: async ({ firm, clock }, { fy, billingOrgId }) => {
      const totalOutstanding = await outstandingAmount(firm, clock.today(), billingOrgId);
      const [from, to] = [`${fy}-04-01`, `${fy + 1}-03-31`];
      const invoices = listIssuedInvoices(firm, from, to, clock.today(), billingOrgId);
      const receipts = firm.list("payments", { billingOrgId, paymentDate: [from, to] });
      const invoicesByMonth = groupBy(invoices, ({ issueDate }) => monthOf(issueDate));
      const receiptsByMonth = groupBy(receipts, ({ paymentDate }) => monthOf(paymentDate));
      const monthlyTrend = monthsOfFinancialYear(fy).map((month) => {
        const monthInvoices = invoicesByMonth.get(month) ?? [];
        return {
          month,
          billed: sumRupees(monthInvoices.map(({ totalPayable }) => totalPayable)),
          collected: sumRupees((receiptsByMonth.get(month) ?? []).map(({ amount }) => amount)),
          outstanding: sumRupees(monthInvoices.map(({ balance }) => balance)),
        };
      });
      const yearTotal = (figure: "billed" | "collected") =>
        sumRupees(monthlyTrend.map((month) => month[figure]));
      const totalBilled = yearTotal("billed");
      const lines = listInvoiceLines(invoices);
      const findTask = createTaskNameAndAssigneeFinder(firm, lines);
      return {
        fy,
        statCards: {
          totalBilled,
          totalCollected: yearTotal("collected"),
          totalOutstanding,
          activeClients: new Set(invoices.map(({ clientId }) => clientId)).size,
          avgInvoice: roundToPaise(totalBilled / (invoices.length || 1)),
        },
        monthlyTrend,
        collectionRateByMonth: monthlyTrend.map(({ month, billed, collected }) => ({
          month,
          rate: percentage(collected, billed),
        })),
        revenueByService: revenueBreakdown(
          lines,
          ({ serviceId }) => serviceId,
          firm.namesById("services"),
          "No service",
        ),
        revenueByClient: revenueBreakdown(
          lines,
          ({ clientId }) => clientId,
          firm.namesById("clients"),
          "No client",
        ),
        revenueByTeamMember: revenueBreakdown(
          lines,
          ({ taskId }) => findTask(taskId).assigneeId,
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
      const entries = listProfitEntries(request, [from, to]);
      const [clients, staff] = [firm.namesById("clients"), firm.namesById("staff")];
      const { revenue, cost, profit, marginPercent } = sumProfitEntries(entries);
      const memberEntries = entries.filter(({ memberId }) => memberId !== undefined);
      const entriesByTask = groupBy(
        memberEntries.filter(({ taskId }) => taskId),
        ({ taskId = "" }) => taskId,
      );
      const tasks = firm.detailsByIdWhere("tasks", { id: new Set(entriesByTask.keys()) }, "name");
      return {
        from,
        to,
        statCards: { totalRevenue: revenue, totalCost: cost, totalProfit: profit, marginPercent },
        byClient: [...groupBy(entries, ({ clientId }) => clientId)]
          .map(([id, groupEntries]) => ({
            id,
            label: clients.get(id) ?? "",
            ...sumProfitEntries(groupEntries),
          }))
          .sort(compareByRevenue),
        byTeamMember: [...groupBy(memberEntries, ({ memberId = null }) => memberId)]
          .map(([id, groupEntries]) => ({
            id,
            label: staff.get(id ?? "") ?? "Unassigned",
            ...sumProfitEntries(groupEntries),
          }))
          .sort(compareByRevenue),
        tasks: [...entriesByTask]
          .map(([taskId, groupEntries]) => {
            const [{ clientId, memberId: assigneeId = null }] = groupEntries;
            return {
              taskId,
              taskName: tasks.get(taskId)?.name ?? null,
              clientId,
              clientName: clients.get(clientId) ?? null,
              assigneeId,
              assigneeName: staff.get(assigneeId ?? "") ?? null,
              ...sumProfitEntries(groupEntries),
            };
          })
          .sort(compareByRevenue),
      };
    },
  },
});
