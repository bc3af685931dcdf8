import {
  Briefcase,
  CalendarCheck,
  ChartColumn,
  ChartLine as ChartLineIcon,
  ChartPie,
  FileText,
  type LucideIcon,
  TrendingUp,
  TriangleAlert,
  User,
  Users,
  Wallet,
} from "lucide-react";
import { type ReactNode, useMemo } from "react";
import type { SalesAnalyticsDashboard, SalesRevenueBreakdownRow } from "@/contract/salesAnalytics";
import { invoiceStatusSummary } from "@/rules/reports/invoiceStatuses";
import { formatMonthKey } from "@/rules/services/schedule";
import { useInvoices } from "@/ui/data/invoices";
import { type SalesFilter, useSalesAnalyticsDashboard } from "@/ui/data/salesAnalytics";
import { BarList, HorizontalBar } from "@/ui/kit/charts/BarList";
import { cn } from "@/ui/kit/cn";
import { HUES, type HueName } from "@/ui/kit/hues";
import { formatAmount } from "@/ui/kit/numbers";
import { SectionCard } from "@/ui/kit/SectionCard";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { useToday } from "@/ui/kit/useToday";
import { QueryState } from "@/ui/records/QueryState";
import { GroupedBarChart, LineChart } from "./MonthCharts";

const MAX_RANKING_ROWS = 6;

const monthName = (month: string) => formatMonthKey(month).slice(0, 3);

/** The figures and charts about a financial year's invoices and payments. */
export function SalesDashboard({ salesFilter }: { salesFilter: SalesFilter }) {
  const query = useSalesAnalyticsDashboard(salesFilter);
  return (
    <QueryState query={query} noun="sales">
      {query.data && <DashboardCards salesFilter={salesFilter} sales={query.data} />}
    </QueryState>
  );
}

function DashboardCards({
  salesFilter,
  sales,
}: {
  salesFilter: SalesFilter;
  sales: SalesAnalyticsDashboard;
}) {
  const { statCards, monthlyTrend } = sales;
  const { totalBilled, totalCollected } = statCards;
  const collectionRate = totalBilled > 0 ? Math.round((totalCollected / totalBilled) * 100) : 0;
  const months = monthlyTrend.map(({ month }) => monthName(month));
  const thisMonth = useToday().slice(0, 7);
  // Without this, the lines would fall to ₹0 in future months.
  const startedMonths = monthlyTrend.filter(({ month }) => month <= thisMonth);
  const billed = {
    label: "Billed",
    hue: "purple",
    values: startedMonths.map((month) => month.billed),
  } as const;
  const collected = {
    label: "Collected",
    hue: "green",
    values: startedMonths.map((month) => month.collected),
  } as const;
  const outstanding = {
    label: "Outstanding",
    isDashed: true,
    hue: "red",
    values: startedMonths.map((month) => month.outstanding),
  } as const;

  return (
    <>
      <StatCardStrip
        items={[
          {
            label: "Total Billed",
            value: formatAmount(totalBilled),
            note: "Current FY",
            icon: FileText,
            tone: "purple",
          },
          {
            label: "Total Collected",
            value: formatAmount(totalCollected),
            note: `${collectionRate}% collection rate`,
            icon: Wallet,
            tone: "green",
          },
          {
            label: "Outstanding",
            value: formatAmount(statCards.totalOutstanding),
            note: "Across open invoices",
            icon: TriangleAlert,
            tone: "red",
          },
          {
            label: "Active Clients",
            value: statCards.activeClients,
            note: "Billed this FY",
            icon: Users,
            tone: "orange",
          },
          {
            label: "Avg Invoice",
            value: formatAmount(statCards.avgInvoice),
            note: "Per invoice · Current FY",
            icon: ChartColumn,
            tone: "blue",
          },
        ]}
      />
      <div className={cn(CARD_GRID_CLASS, "min-[1280px]:grid-cols-2")}>
        <SectionCard title="Billed vs Collected — Month-over-Month" icon={ChartLineIcon} hue="purple">
          <LineChart
            label="Billed, collected and outstanding by month"
            months={months}
            series={[billed, collected, outstanding]}
          />
        </SectionCard>
        <SectionCard title="Monthly Sales vs Collection" icon={ChartColumn} hue="blue">
          <GroupedBarChart
            label="Billed and collected by month"
            months={months}
            series={[billed, collected]}
          />
        </SectionCard>
      </div>
      <div className={cn(CARD_GRID_CLASS, "min-[1280px]:grid-cols-3")}>
        <Ranking title="Revenue by Service" icon={Briefcase} hue="pink" rows={sales.revenueByService} />
        <Ranking title="Top Clients by Revenue" icon={TrendingUp} hue="teal" rows={sales.revenueByClient} />
        <Ranking title="Revenue by Team Member" icon={User} hue="orange" rows={sales.revenueByTeamMember} />
      </div>
      <div className={cn(CARD_GRID_CLASS, "min-[1280px]:grid-cols-2")}>
        <SectionCard title="Collection Rate by Month" icon={CalendarCheck} hue="green">
          <dl className="grid flex-1 grid-cols-4 gap-2 px-4 pb-4">
            {sales.collectionRateByMonth.map(({ month, rate }) => (
              <div
                key={month}
                className="flex items-center justify-between rounded-control bg-tint px-3 py-2.5"
              >
                <dt className="text-small text-subtle">{monthName(month)}</dt>
                <dd
                  className={cn(
                    "font-mono text-heading",
                    month <= thisMonth ? "font-semibold text-primary" : "text-fainter",
                  )}
                >
                  {rate}%
                </dd>
              </div>
            ))}
          </dl>
        </SectionCard>
        <SectionCard title="Invoice Status Summary" icon={ChartPie} hue="amber">
          <StatusSummary salesFilter={salesFilter} />
        </SectionCard>
      </div>
    </>
  );
}

/** In a narrow window, the cards are below each other. */
const CARD_GRID_CLASS = "grid shrink-0 gap-3 *:min-w-0";

interface RankingProps {
  title: string;
  icon: LucideIcon;
  hue: HueName;
  rows: readonly SalesRevenueBreakdownRow[];
}

const Ranking = ({ rows, ...card }: RankingProps) => (
  <SectionCard {...card}>
    <div className="px-4 pb-3">
      {rows.length > 0 ? (
        <BarList
          bars={rows.slice(0, MAX_RANKING_ROWS).map(({ id, label, revenue }) => ({
            id: id ?? "",
            label,
            value: revenue,
            fill: HUES[card.hue].solid,
          }))}
          format={formatAmount}
        />
      ) : (
        <EmptyNote>No data for this range.</EmptyNote>
      )}
    </div>
  </SectionCard>
);

const EmptyNote = ({ children }: { children: ReactNode }) => (
  <p className="py-6 text-center text-faint">{children}</p>
);

function StatusSummary({ salesFilter: { fy, billingOrgId } }: { salesFilter: SalesFilter }) {
  const query = useInvoices();
  const summary = useMemo(
    () => invoiceStatusSummary(query.data ?? [], fy, billingOrgId),
    [query.data, fy, billingOrgId],
  );
  return (
    <QueryState query={query} noun="invoices">
      <ul className="px-4 pb-3">
        {summary.map(({ label, hue, count, percent }) => (
          <li key={label} className="grid h-10 grid-cols-[120px_1fr_96px] items-center gap-3">
            <span className={cn("flex items-center gap-2 font-semibold text-control", HUES[hue].text)}>
              <span className={cn("size-2 rounded-full", HUES[hue].solid)} />
              {label}
            </span>
            <HorizontalBar share={percent / 100} fill={HUES[hue].solid} />
            <span className="text-right font-mono text-primary text-small">
              {count} · {percent}%
            </span>
          </li>
        ))}
      </ul>
    </QueryState>
  );
}
