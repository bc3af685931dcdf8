import { CalendarDays } from "lucide-react";
import { useMemo } from "react";
import type { AttendanceStatus } from "@/contract/constants/attendance";
import type { TeamMember } from "@/contract/team";
import { Badge } from "@/ui/kit/Badge";
import { formatDateOnly, formatShortWeekday } from "@/ui/kit/dates";
import { SectionCard } from "@/ui/kit/SectionCard";
import { listDays, rangeFor } from "@/ui/modules/timesheet/timesheetRange";
import { AttendanceDateInput } from "./AttendanceDateInput";
import { AttendanceGrid } from "./AttendanceGrid";
import { ATTENDANCE_STATUS_LABEL, ATTENDANCE_STATUS_VARIANT } from "./dayStatus";
import { ExportIconButton } from "./ExportIconButton";
import { exportAttendanceGrid } from "./exportAttendanceGrid";

const renderDayHeader = (day: string) => `${formatShortWeekday(day)} ${day.slice(5)}`;

const renderStatus = (status: AttendanceStatus | undefined) =>
  status ? (
    <Badge variant={ATTENDANCE_STATUS_VARIANT[status]}>{ATTENDANCE_STATUS_LABEL[status]}</Badge>
  ) : (
    <span className="text-fainter">—</span>
  );

export interface AttendancePeriodProps {
  members: readonly TeamMember[];
  /** Any day of the period. */
  date: string;
  onDateChange: (date: string) => void;
}

/** The staff's attendance from Monday to Sunday. */
export function WeeklyAttendance({ members, date, onDateChange }: AttendancePeriodProps) {
  const { from, to } = rangeFor("Weekly", date);
  const days = useMemo(() => listDays(from, to), [from, to]);
  const exportWeek = () =>
    exportAttendanceGrid(members, days, {
      sheetName: "Weekly Grid",
      fileName: `Weekly_Attendance_${from}_to_${to}.xlsx`,
    });
  return (
    <SectionCard
      icon={CalendarDays}
      title="Weekly Attendance"
      subtitle={`${formatDateOnly(from)} – ${formatDateOnly(to)}`}
      className="min-h-75 flex-1"
      actions={
        <>
          <AttendanceDateInput date={date} onChange={onDateChange} />
          <ExportIconButton
            title="Export report"
            exportFile={exportWeek}
            successMessage="Weekly report exported"
          />
        </>
      }
    >
      <AttendanceGrid
        label="Weekly Attendance"
        nameHeader="Team Members"
        members={members}
        minDayWidth={96}
        days={days}
        renderDayHeader={renderDayHeader}
        renderStatus={renderStatus}
      />
    </SectionCard>
  );
}
