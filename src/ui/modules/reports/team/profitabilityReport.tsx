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
import { type Report, ReportFigures, ReportTable } from "@/ui/modules/reports/createTableReport";
import {
  type ReportColumn,
  reportAmountColumn,
  reportNameColumn,
  reportTextColumn,
  toExportRows,
} from "@/ui/modules/reports/reportColumns";

type ProfitFields = Pick<ProfitabilityRollupRow, "revenue" | "cost" | "profit" | "marginPercent">;
type TaskRow = ProfitabilityTaskRow & { id: string };
type RollupRow = ProfitabilityRollupRow & { id: string };

const formatRupees = (value = 0) => formatAmount(value, "whole");
const formatPercent = (value = 0) => `${value.toFixed(1)}%`;

const PROFIT_COLUMNS: ReportColumn<ProfitFields>[] = [
  reportAmountColumn("Revenue", ({ revenue }) => revenue, { form: "whole" }),
  reportAmountColumn("Cost", ({ cost }) => cost, { form: "whole" }),
  reportAmountColumn("Profit", ({ profit }) => profit, { form: "whole" }),
  {
    ...codeColumn("Margin %", ({ marginPercent }) => formatPercent(marginPercent), {
      width: 110,
      numeric: true,
    }),
    getExportValue: ({ marginPercent }) => marginPercent,
  },
];
const ROLLUP_COLUMNS: ReportColumn<RollupRow>[] = [
  reportNameColumn("Name", ({ label }) => label),
  ...PROFIT_COLUMNS,
];
const TASK_COLUMNS: ReportColumn<TaskRow>[] = [
  reportNameColumn("Task", ({ taskName }) => taskName),
  { ...reportTextColumn("Client", ({ clientName }) => clientName), width: 210 },
  reportTextColumn("Assignee", ({ assigneeName }) => assigneeName),
  ...PROFIT_COLUMNS,
];

/** Revenue that belongs to no record has the id null, but tables need a text. */
const replaceNullIds = <Row extends { id: string | null }>(rows: readonly Row[] = []) =>
  rows.map((row) => ({ ...row, id: row.id ?? "" }));

/** Shows the billed revenue minus the cost of the logged time and the expenses. */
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
        getRows: () => toExportRows(TASK_COLUMNS, tasks),
      },
      content: (
        <Fragment key={JSON.stringify(range)}>
          <ReportFigures
            query={query}
            figures={[
              {
                label: "Total Revenue",
                value: formatRupees(totals?.totalRevenue),
                icon: IndianRupee,
                tone: "success",
              },
              { label: "Total Cost", value: formatRupees(totals?.totalCost), icon: Wallet, tone: "danger" },
              { label: "Total Profit", value: formatRupees(totals?.totalProfit), icon: TrendingUp },
              {
                label: "Margin %",
                value: formatPercent(totals?.marginPercent),
                icon: Percent,
                tone: "warning",
              },
            ]}
          />
          <Section title="By Client" icon={Building2} hue="blue">
            <ReportTable
              query={query}
              columns={ROLLUP_COLUMNS}
              rows={replaceNullIds(data?.byClient)}
              emptyText={{
                title: "No client data",
                description: "No billed revenue in this date range.",
              }}
            />
          </Section>
          <Section title="By Team Member" icon={Users} hue="purple">
            <ReportTable
              query={query}
              columns={ROLLUP_COLUMNS}
              rows={replaceNullIds(data?.byTeamMember)}
              emptyText={{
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
              emptyText={{ title: "No task data", description: "No billed tasks in this date range." }}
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
