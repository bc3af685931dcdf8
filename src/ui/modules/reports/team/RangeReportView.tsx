import { attendanceDay } from "@/rules/attendance/punches";
import type { Range } from "@/ui/data/engine/useRange";
import { localDayOf, shiftDate } from "@/ui/kit/dates";
import { DateRangeFilter } from "@/ui/kit/fields/DateRangeFilter";
import { useTicking } from "@/ui/kit/useTicking";
import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import type { Report } from "@/ui/modules/reports/report";
import { useChosen } from "@/ui/navigation/useChosen";
import { PROFITABILITY_REPORT } from "./profitabilityReport";
import { ATTENDANCE_REPORT, TIMESHEET_REPORT } from "./teamReports";

interface RangeReportProps {
  report: Report<Range>;
  /** How many days it begins with, and which is the last of them. */
  days: number;
  lastDay?: (now: number) => string;
}

function RangeReport({ report, days, lastDay = localDayOf }: RangeReportProps) {
  const today = useTicking(lastDay);
  const [from, setFrom] = useChosen(shiftDate(today, -days));
  const [to, setTo] = useChosen(today);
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
