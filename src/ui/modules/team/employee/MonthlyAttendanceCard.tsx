import { CalendarDays } from "lucide-react";
import type { AttendanceStatus } from "@/contract/constants/attendance";
import { attendanceDay } from "@/rules/attendance/punches";
import { useAttendanceList } from "@/ui/data/attendance";
import { cn } from "@/ui/kit/cn";
import { SectionCard } from "@/ui/kit/SectionCard";
import { useClockValue } from "@/ui/kit/useClockValue";
import { rangeFor } from "@/ui/modules/timesheet/timesheetRange";
import { QueryState } from "@/ui/records/QueryState";

const DAY_OFF_CLASS = "bg-header text-fainter";
const CALENDAR_DAY_CLASS: Record<AttendanceStatus, string> = {
  present: "bg-success-tint text-success",
  late: "bg-warning-tint text-warning",
  half_day: "bg-warning-tint text-warning",
  on_leave: "bg-warning-tint text-warning",
  absent: "bg-danger-tint text-danger",
  holiday: DAY_OFF_CLASS,
  weekend: DAY_OFF_CLASS,
};

/** A calendar with the staff member's attendance on each day of this month, up to today. */
export function MonthlyAttendanceCard({ employeeId }: { employeeId: string }) {
  const today = useClockValue(attendanceDay);
  const query = useAttendanceList({ id: employeeId, ...rangeFor("Monthly", today) });
  return (
    <SectionCard icon={CalendarDays} hue="blue" title="Monthly Attendance">
      <QueryState query={query} noun="attendance">
        <ol className="grid grid-cols-7 gap-1 px-3.5 pt-1 pb-3.5">
          {query.data?.map(({ date, status }) => {
            const statusText = status.replace("_", " ");
            return (
              <li
                key={date}
                title={statusText}
                className={cn(
                  "rounded-[6px] text-center font-medium font-mono text-small leading-8",
                  CALENDAR_DAY_CLASS[status],
                )}
              >
                {Number(date.slice(8))}
                <span className="sr-only"> {statusText}</span>
              </li>
            );
          })}
        </ol>
      </QueryState>
    </SectionCard>
  );
}
