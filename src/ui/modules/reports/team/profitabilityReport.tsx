import {
  Building2,
  IndianRupee,
  ListChecks,
  type LucideIcon,
  Percent,
  TrendingUp,
  Users,
  Wallet,
} from "lucide-react";
import { Fragment, type ReactNode } from "react";
import type { ProfitabilityRollupRow, ProfitabilityTaskRow } from "@/contract/salesAnalytics";
import type { DateRange } from "@/ui/data/api/useDateRangeQuery";
import { useProfitabilityReport } from "@/ui/data/salesAnalytics";
import type { HueName } from "@/ui/kit/hues";
import { formatAmount } from "@/ui/kit/numbers";
import { SectionCard } from "@/ui/kit/SectionCard";
import { codeColumn } from "@/ui/kit/tables/columns";
import { type Report, ReportFigures, ReportTable } from "@/ui/modules/reports/report";
import { amount, fileTable, name, type ReportColumn, words } from "@/ui/modules/reports/reportColumns";

type Profit = Pick<ProfitabilityRollupRow, "revenue" | "cost" | "profit" | "marginPercent">;
type TaskRow = ProfitabilityTaskRow & { id: string };
type RollupRow = ProfitabilityRollupRow & { id: string };

const rupees = (value = 0) => formatAmount(value, "whole");
const percent = (value = 0) => `${value.toFixed(1)}%`;

const PROFIT: ReportColumn<Profit>[] = [
  amount("Revenue", ({ revenue }) => revenue, { form: "whole" }),
  amount("Cost", ({ cost }) => cost, { form: "whole" }),
  amount("Profit", ({ profit }) => profit, { form: "whole" }),
  {
    ...codeColumn("Margin %", ({ marginPercent }) => percent(marginPercent), { width: 110, numeric: true }),
    exported: ({ marginPercent }) => marginPercent,
  },
];
const ROLLUP_COLUMNS: ReportColumn<RollupRow>[] = [name("Name", ({ label }) => label), ...PROFIT];
const TASK_COLUMNS: ReportColumn<TaskRow>[] = [
  name("Task", ({ taskName }) => taskName),
  { ...words("Client", ({ clientName }) => clientName), width: 210 },
  words("Assignee", ({ assigneeName }) => assigneeName),
  ...PROFIT,
];

const identified = <Row extends { id: string | null }>(rows: readonly Row[] = []) =>
  rows.map((row) => ({ ...row, id: row.id ?? "" }));

/** What is left of what was billed, after the time and the expenses that it took. */
export const PROFITABILITY_REPORT: Report<DateRange> = {
  useReport: (range) => {
    const query = useProfitabilityReport(range);
    const { data } = query;
    const totals = data?.statCards;
    const tasks = (data?.tasks ?? []).map((task) => ({ ...task, id: task.taskId ?? "" }));
    return {
      title: "Others — Profitability Report",
      isLoaded: data !== undefined,
      file: {
        name: `Profitability-Report-${range.from}-to-${range.to}.csv`,
        table: () => fileTable(TASK_COLUMNS, tasks),
      },
      content: (
        <Fragment key={JSON.stringify(range)}>
          <ReportFigures
            query={query}
            figures={[
              {
                label: "Total Revenue",
                value: rupees(totals?.totalRevenue),
                icon: IndianRupee,
                tone: "success",
              },
              { label: "Total Cost", value: rupees(totals?.totalCost), icon: Wallet, tone: "danger" },
              { label: "Total Profit", value: rupees(totals?.totalProfit), icon: TrendingUp },
              { label: "Margin %", value: percent(totals?.marginPercent), icon: Percent, tone: "warning" },
            ]}
          />
          <Section title="By Client" icon={Building2} hue="blue">
            <ReportTable
              query={query}
              columns={ROLLUP_COLUMNS}
              rows={identified(data?.byClient)}
              empty={{
                title: "No client data",
                description: "No billed revenue in this date range.",
              }}
            />
          </Section>
          <Section title="By Team Member" icon={Users} hue="purple">
            <ReportTable
              query={query}
              columns={ROLLUP_COLUMNS}
              rows={identified(data?.byTeamMember)}
              empty={{
                title: "No team member data",
                description: "No task-attributed revenue in this date range.",
              }}
            />
          </Section>
          <Section title="By Task" icon={ListChecks} hue="orange">
            <ReportTable
              query={query}
              columns={TASK_COLUMNS}
              rows={tasks}
              empty={{ title: "No task data", description: "No billed tasks in this date range." }}
            />
          </Section>
        </Fragment>
      ),
    };
  },
};

const Section = (props: { title: string; icon: LucideIcon; hue: HueName; children: ReactNode }) => (
  <SectionCard className="shrink-0" {...props} />
);
