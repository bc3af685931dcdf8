import { attendanceDay } from "@/rules/attendance/punches";
import type { DateRange } from "@/ui/data/api/useDateRangeQuery";
import { shiftDate, toLocalDay } from "@/ui/kit/dates";
import { DateRangeFilter } from "@/ui/kit/fields/DateRangeFilter";
import { useClockValue } from "@/ui/kit/useClockValue";
import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import type { Report } from "@/ui/modules/reports/report";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { PROFITABILITY_REPORT } from "./profitabilityReport";
import { ATTENDANCE_REPORT, TIMESHEET_REPORT } from "./teamReports";

interface RangeReportProps {
  report: Report<DateRange>;
  /** How many days it begins with, and which is the last of them. */
  days: number;
  lastDay?: (now: number) => string;
}

function RangeReport({ report, days, lastDay = toLocalDay }: RangeReportProps) {
  const today = useClockValue(lastDay);
  const [from, setFrom] = useStateWithDefault(shiftDate(today, -days));
  const [to, setTo] = useStateWithDefault(today);
  return (
    <ReportScreen report={report.useReport({ from, to })}>
      <DateRangeFilter from={from} to={to} onFromChange={setFrom} onToChange={setTo} />
    </ReportScreen>
  );
}

export const AttendanceReportView = () => (
  <RangeReport report={ATTENDANCE_REPORT} days={30} lastDay={attendanceDay} />
);
export const TimesheetReportView = () => <RangeReport report={TIMESHEET_REPORT} days={30} />;
export const ProfitabilityReportView = () => <RangeReport report={PROFITABILITY_REPORT} days={90} />;
