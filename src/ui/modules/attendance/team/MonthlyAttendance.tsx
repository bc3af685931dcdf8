import { CalendarRange, Clock } from "lucide-react";
import { useMemo } from "react";
import type { AttendanceStatus } from "@/contract/constants/attendance";
import { shiftMonth } from "@/rules/calendar/months";
import { Badge } from "@/ui/kit/Badge";
import { formatMonth, formatShortWeekday } from "@/ui/kit/dates";
import { Icon } from "@/ui/kit/Icon";
import { MonthArrowButton } from "@/ui/kit/MonthArrowButton";
import { SectionCard } from "@/ui/kit/SectionCard";
import { listDays, rangeFor } from "@/ui/modules/timesheet/timesheetRange";
import { AttendanceGrid } from "./AttendanceGrid";
import { ATTENDANCE_STATUS_LABEL, MONTHLY_DAY_META } from "./dayStatus";
import { ExportIconButton } from "./ExportIconButton";
import { exportAttendanceGrid } from "./exportAttendanceGrid";
import { formatDaysPresent, type StatusByDay } from "./statusByDay";
import type { AttendancePeriodProps } from "./WeeklyAttendance";

const renderDayHeader = (day: string) => (
  <>
    <span className="block font-mono text-primary">{day.slice(8)}</span>
    <span className="block font-medium text-micro">{formatShortWeekday(day)}</span>
  </>
);

const NO_RECORD_ICON = (
  <span role="img" aria-label="No record" className="inline-grid align-middle text-fainter">
    <Icon icon={Clock} size={13} />
  </span>
);

const MonthlyDayCell = ({ status }: { status: AttendanceStatus }) => (
  <Badge
    variant={MONTHLY_DAY_META[status].variant}
    title={ATTENDANCE_STATUS_LABEL[status]}
    className="min-w-7.5 justify-center"
  >
    {MONTHLY_DAY_META[status].code}
  </Badge>
);

const renderStatus = (status: AttendanceStatus | undefined) =>
  status ? <MonthlyDayCell status={status} /> : NO_RECORD_ICON;

const renderMemberTotal = (statusByDay: StatusByDay, days: readonly string[]) => (
  <Badge>{formatDaysPresent(statusByDay, days)}</Badge>
);

const LEGEND: [AttendanceStatus, string][] = [
  ["present", "Present"],
  ["absent", "Absent/Leave"],
  ["half_day", "Half day"],
  ["weekend", "Week Off"],
  ["holiday", "Holiday"],
];

export function MonthlyAttendance({ members, date, onDateChange }: AttendancePeriodProps) {
  const { from, to } = rangeFor("Monthly", date);
  const days = useMemo(() => listDays(from, to), [from, to]);
  const month = date.slice(0, 7);
  const label = formatMonth(month);
  const showMonth = (newMonth: string) => onDateChange(`${newMonth}-01`);
  const exportMonth = () =>
    exportAttendanceGrid(members, days, {
      sheetName: "Monthly Grid",
      fileName: `Monthly_Attendance_${label.replace(" ", "_")}.xlsx`,
      title: `Monthly Attendance — ${label}`,
    });
  return (
    <SectionCard
      icon={CalendarRange}
      title="Monthly Attendance"
      count={members.length}
      className="min-h-75 flex-1"
      actions={
        <>
          <MonthArrowButton direction="previous" onClick={() => showMonth(shiftMonth(month, -1))} />
          <span className="min-w-28 text-center font-semibold text-primary">{label}</span>
          <MonthArrowButton direction="next" onClick={() => showMonth(shiftMonth(month, 1))} />
          <ExportIconButton
            title="Export report"
            exportFile={exportMonth}
            successMessage="Monthly report exported"
          />
        </>
      }
    >
      <AttendanceGrid
        label="Monthly Attendance"
        nameHeader="Employee Name"
        members={members}
        minDayWidth={39}
        days={days}
        renderDayHeader={renderDayHeader}
        renderStatus={renderStatus}
        renderMemberTotal={renderMemberTotal}
      />
      <ul className="flex shrink-0 flex-wrap gap-x-5 gap-y-1 border-faint border-t px-3.5 py-2 text-small text-subtle">
        {LEGEND.map(([status, meaning]) => (
          <li key={status} className="flex items-center gap-1.5">
            <MonthlyDayCell status={status} />
            {meaning}
          </li>
        ))}
        <li className="flex items-center gap-1.5">
          <Icon icon={Clock} size={13} />
          Future Date
        </li>
      </ul>
    </SectionCard>
  );
}
