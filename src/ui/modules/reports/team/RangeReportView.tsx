import { useState } from "react";
import { attendanceDay } from "@/rules/attendance/punches";
import type { Range } from "@/ui/data/engine/useRange";
import { localTodayIso, shiftDate } from "@/ui/kit/dates";
import { DateRangeFilter } from "@/ui/kit/fields/DateRangeFilter";
import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import type { Report } from "@/ui/modules/reports/report";
import { PROFITABILITY_REPORT } from "./profitabilityReport";
import { ATTENDANCE_REPORT, TIMESHEET_REPORT } from "./teamReports";

interface RangeReportProps {
  report: Report<Range>;
  /** How many days it begins with, and which is the last of them. */
  days: number;
  lastDay?: () => string;
}

function RangeReport({ report, days, lastDay = localTodayIso }: RangeReportProps) {
  const [range, setRange] = useState<Range>(() => {
    const to = lastDay();
    return { from: shiftDate(to, -days), to };
  });
  return (
    <ReportScreen report={report.useReport(range)}>
      <DateRangeFilter
        {...range}
        onFromChange={(from) => setRange({ ...range, from })}
        onToChange={(to) => setRange({ ...range, to })}
      />
    </ReportScreen>
  );
}

export const AttendanceReportView = () => (
  <RangeReport report={ATTENDANCE_REPORT} days={30} lastDay={() => attendanceDay(Date.now())} />
);
export const TimesheetReportView = () => <RangeReport report={TIMESHEET_REPORT} days={30} />;
export const ProfitabilityReportView = () => <RangeReport report={PROFITABILITY_REPORT} days={90} />;
