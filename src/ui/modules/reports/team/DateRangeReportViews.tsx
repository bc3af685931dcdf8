import { attendanceDay } from "@/rules/attendance/punches";
import type { DateRange } from "@/ui/data/api/useDateRangeQuery";
import { shiftDate, toLocalDay } from "@/ui/kit/dates";
import { DateRangeFilter } from "@/ui/kit/fields/DateRangeFilter";
import { useClockValue } from "@/ui/kit/useClockValue";
import type { Report } from "@/ui/modules/reports/createTableReport";
import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { PROFITABILITY_REPORT } from "./profitabilityReport";
import { ATTENDANCE_REPORT, TIMESHEET_REPORT } from "./teamReports";

interface DateRangeReportProps {
  report: Report<DateRange>;
  /** The range starts this many days before its last day, until the user selects other dates. */
  initialDays: number;
  /** Returns the initial last day. The default is today. */
  getLastDay?: (now: number) => string;
}

function DateRangeReport({ report, initialDays, getLastDay = toLocalDay }: DateRangeReportProps) {
  const today = useClockValue(getLastDay);
  const [from, setFrom] = useStateWithDefault(shiftDate(today, -initialDays));
  const [to, setTo] = useStateWithDefault(today);
  return (
    <ReportScreen report={report.useReport({ from, to })}>
      <DateRangeFilter from={from} to={to} onFromChange={setFrom} onToChange={setTo} />
    </ReportScreen>
  );
}

export const AttendanceReportView = () => (
  <DateRangeReport report={ATTENDANCE_REPORT} initialDays={30} getLastDay={attendanceDay} />
);
export const TimesheetReportView = () => <DateRangeReport report={TIMESHEET_REPORT} initialDays={30} />;
export const ProfitabilityReportView = () => (
  <DateRangeReport report={PROFITABILITY_REPORT} initialDays={90} />
);
