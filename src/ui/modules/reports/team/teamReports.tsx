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
import { createTableReport, type ReportData } from "@/ui/modules/reports/createTableReport";
import {
  type ReportColumn,
  reportAmountColumn,
  reportNameColumn,
  reportNumberColumn,
  reportTextColumn,
} from "@/ui/modules/reports/reportColumns";

interface MemberRecord {
  userId: string;
  employeeName: string | null;
}
type MemberRow<Fields> = Fields & { id: string };

/** Returns a row for each staff member. */
const toMemberReportData = <Fields extends MemberRecord>(
  query: ReportData<Fields>["query"] & { data: Fields[] | null | undefined },
  getFigures: (rows: Fields[]) => StatCardItem[],
): ReportData<MemberRow<Fields>> => {
  const members = query.data ?? [];
  return {
    rows: members.map((member) => ({ ...member, id: member.userId })),
    query,
    figures: getFigures(members),
  };
};

const employeeColumn: ReportColumn<MemberRecord> = reportNameColumn(
  "Employee",
  ({ employeeName, userId }) => employeeName ?? userId,
);

/** "8.50" for 8.5. */
const formatHours = (hours: number) => formatNumber(hours, "ungrouped");
const totalHoursColumn: ReportColumn<{ totalHours: number }> = {
  ...codeColumn("Total Hours", (row) => formatHours(row.totalHours), { numeric: true }),
  getExportValue: (row) => formatHours(row.totalHours),
};

const createRangeFileName =
  (report: string) =>
  ({ from, to }: DateRange) =>
    `${report}-Report-${from}-to-${to}`;

/** Shows on how many days each staff member was present, and their total hours. */
export const ATTENDANCE_REPORT = createTableReport<MemberRow<AttendanceRangeSummaryRow>, DateRange>({
  title: "Team — Attendance",
  fileName: createRangeFileName("Attendance"),
  useRows: (range) =>
    toMemberReportData(useAttendanceSummaryByRange(range), (members) => {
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
  columns: [
    employeeColumn,
    reportNumberColumn("Days Present", ({ daysPresent }) => daysPresent),
    totalHoursColumn,
  ],
  emptyText: { title: "No attendance data", description: "No punches recorded in this date range." },
});

const formatHoursByClient = ({ byClient: clients }: TimesheetRangeSummaryRow) =>
  clients
    .map(({ clientName, hours }) => `${clientName ?? "No client"} (${formatHours(hours)}h)`)
    .join(", ") || "—";

/** Shows how many hours each staff member has logged, and for which clients. */
export const TIMESHEET_REPORT = createTableReport<MemberRow<TimesheetRangeSummaryRow>, DateRange>({
  title: "Team — Timesheet",
  fileName: createRangeFileName("Timesheet"),
  useRows: (range) =>
    toMemberReportData(useTimesheetSummaryByRange(range), (members) => {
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
    employeeColumn,
    totalHoursColumn,
    {
      ...reportTextColumn("By Client", formatHoursByClient),
      width: 500,
      // Long texts are cut off, so the title contains the whole text.
      cell: (row) => <span title={formatHoursByClient(row)}>{formatHoursByClient(row)}</span>,
    },
  ],
  emptyText: { title: "No timesheet data", description: "No logs recorded in this date range." },
});

/** Shows the monthly salary of each staff member. */
export const STIPEND_REPORT = createTableReport<MemberRow<StipendReportRow>>({
  title: "Team — Employee Stipend (Monthly Salary)",
  fileName: () => "Employee-Stipend-Report",
  useRows: () =>
    toMemberReportData(useStipendReport(), (members) => {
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
    employeeColumn,
    reportTextColumn("Designation", ({ designation }) => designation),
    reportTextColumn("Department", ({ department }) => department),
    reportAmountColumn("Monthly Salary", ({ monthlySalary }) => monthlySalary, { form: "whole" }),
  ],
  emptyText: { title: "No team members", description: "No team members found." },
});
