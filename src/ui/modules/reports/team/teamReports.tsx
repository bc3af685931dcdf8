import { CalendarCheck, Clock, IndianRupee, Timer, Users, Wallet } from "lucide-react";
import type { AttendanceRangeSummaryRow } from "@/contract/attendance";
import type { StipendReportRow } from "@/contract/team";
import type { TimesheetRangeSummaryRow } from "@/contract/timesheet";
import { average, salaryFigures, sumHours } from "@/rules/reports/teamFigures";
import type { DateRange } from "@/ui/data/api/useDateRangeQuery";
import { useAttendanceSummaryByRange } from "@/ui/data/attendance";
import { useStipendReport } from "@/ui/data/team";
import { useTimesheetSummaryByRange } from "@/ui/data/timesheet";
import { formatAmount, formatNumber } from "@/ui/kit/numbers";
import type { StatCardItem } from "@/ui/kit/StatCardStrip";
import { codeColumn } from "@/ui/kit/tables/columns";
import { type Loaded, reportOf } from "@/ui/modules/reports/report";
import { amount, count, name, type ReportColumn, words } from "@/ui/modules/reports/reportColumns";

interface OfMember {
  userId: string;
  employeeName: string | null;
}
type Row<Of> = Of & { id: string };

/** One row for each member. */
const membersRows = <Of extends OfMember>(
  query: Loaded<Of>["query"] & { data: Of[] | null | undefined },
  figuresOf: (rows: Of[]) => StatCardItem[],
): Loaded<Row<Of>> => {
  const members = query.data ?? [];
  return {
    rows: members.map((member) => ({ ...member, id: member.userId })),
    query,
    figures: figuresOf(members),
  };
};

const employee: ReportColumn<OfMember> = name(
  "Employee",
  ({ employeeName, userId }) => employeeName ?? userId,
);

/** "8.50" */
const hoursText = (hours: number) => formatNumber(hours, "ungrouped");
const totalHours: ReportColumn<{ totalHours: number }> = {
  ...codeColumn("Total Hours", (row) => hoursText(row.totalHours), { numeric: true }),
  exported: (row) => hoursText(row.totalHours),
};

const fileOfRange =
  (report: string) =>
  ({ from, to }: DateRange) =>
    `${report}-Report-${from}-to-${to}`;

/** Who was there on how many days, and for how long. */
export const ATTENDANCE_REPORT = reportOf<Row<AttendanceRangeSummaryRow>, DateRange>({
  title: "Team — Attendance",
  fileName: fileOfRange("Attendance"),
  useRows: (range) =>
    membersRows(useAttendanceSummaryByRange(range), (members) => {
      const days = members.reduce((sum, { daysPresent }) => sum + daysPresent, 0);
      return [
        { label: "Team Size", value: members.length, icon: Users },
        {
          label: "Avg. Days Present",
          value: average(days, members.length, 1),
          icon: CalendarCheck,
          tone: "success",
        },
        { label: "Total Hours Logged", value: sumHours(members), icon: Clock, tone: "warning" },
      ];
    }),
  columns: [employee, count("Days Present", ({ daysPresent }) => daysPresent), totalHours],
  empty: { title: "No attendance data", description: "No punches recorded in this date range." },
});

const byClient = ({ byClient: clients }: TimesheetRangeSummaryRow) =>
  clients.map(({ clientName, hours }) => `${clientName ?? "No client"} (${hoursText(hours)}h)`).join(", ") ||
  "—";

/** Who worked how long, and for whom. */
export const TIMESHEET_REPORT = reportOf<Row<TimesheetRangeSummaryRow>, DateRange>({
  title: "Team — Timesheet",
  fileName: fileOfRange("Timesheet"),
  useRows: (range) =>
    membersRows(useTimesheetSummaryByRange(range), (members) => {
      const total = sumHours(members);
      return [
        { label: "Team Size", value: members.length, icon: Users },
        { label: "Total Hours Logged", value: total, icon: Clock, tone: "success" },
        {
          label: "Avg. Hours / Employee",
          value: average(total, members.length, 2),
          icon: Timer,
          tone: "warning",
        },
      ];
    }),
  columns: [
    employee,
    totalHours,
    {
      ...words("By Client", byClient),
      width: 500,
      // There is room for the first few alone.
      cell: (row) => <span title={byClient(row)}>{byClient(row)}</span>,
    },
  ],
  empty: { title: "No timesheet data", description: "No logs recorded in this date range." },
});

/** What everybody who works here earns. */
export const STIPEND_REPORT = reportOf<Row<StipendReportRow>>({
  title: "Team — Employee Stipend (Monthly Salary)",
  fileName: () => "Employee-Stipend-Report",
  useRows: () =>
    membersRows(useStipendReport(), (members) => {
      const salaries = salaryFigures(members);
      return [
        { label: "Team Size", value: members.length, icon: Users },
        {
          label: "Total Monthly Salary",
          value: formatAmount(salaries.total, "whole"),
          icon: Wallet,
          tone: "success",
        },
        {
          label: "Avg. Monthly Salary",
          value: formatAmount(salaries.average, "whole"),
          icon: IndianRupee,
          tone: "warning",
        },
      ];
    }),
  columns: [
    employee,
    words("Designation", ({ designation }) => designation),
    words("Department", ({ department }) => department),
    amount("Monthly Salary", ({ monthlySalary }) => monthlySalary, { form: "whole" }),
  ],
  empty: { title: "No team members", description: "No team members found." },
});
