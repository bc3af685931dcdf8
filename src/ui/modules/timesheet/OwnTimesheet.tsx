import { Clock, ListChecks, Target, TrendingDown, TrendingUp } from "lucide-react";
import { useMemo } from "react";
import { shiftDurationSeconds } from "@/contract/shifts";
import type { TimesheetLog } from "@/contract/timesheet";
import { type DragRange, formatHoursLong, totalHoursForDay } from "@/rules/timesheet/timeSlots";
import { useAttendanceList } from "@/ui/data/attendance";
import { useAuthStore } from "@/ui/data/authStore";
import { useTimesheetList } from "@/ui/data/timesheet";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { useOwnShift } from "@/ui/modules/attendance/useOwnShift";
import { QueryErrorState } from "@/ui/records/QueryErrorState";
import { Grid } from "./Grid";
import { daysFrom } from "./timesheetRange";
import type { SelectionHandlers } from "./useTimeSelection";
import { useTimesheetDay } from "./useTimesheetDay";

interface OwnTimesheetProps {
  from: string;
  to: string;
  dragRange: DragRange | undefined;
  selection: SelectionHandlers;
  onLogClick?: (log: TimesheetLog) => void;
}

/** What the user has logged on some days, against what is expected of him. */
export function OwnTimesheet({ from, to, ...grid }: OwnTimesheetProps) {
  const userId = useAuthStore((store) => store.userId);
  const query = useTimesheetList({ from, to });
  const attendance = useAttendanceList({ id: userId, from, to }).data;
  const today = useTimesheetDay();
  const shift = useOwnShift();
  const shiftSeconds = shift ? shiftDurationSeconds(shift) : 0;

  const logs = query.data;
  const days = useMemo(() => daysFrom(from, to), [from, to]);
  // The keys go through a day from morning to evening.
  const logsByDay = useMemo(
    () => new Map(days.map((day) => [day, (logs ?? []).filter(({ date }) => date === day).reverse()])),
    [days, logs],
  );
  const attendanceByDay = useMemo(() => new Map(attendance?.map((row) => [row.date, row])), [attendance]);

  // Divided last, as what was logged is: else a week logged in full may fall short by a rounding.
  const expected = (shiftSeconds * days.length) / 3600;
  const difference = logs && totalHoursForDay(logs) - expected;
  const isReached = (difference ?? 0) >= 0;
  return (
    <>
      <StatCardStrip
        items={[
          {
            label: "Logged",
            icon: Clock,
            tone: "blue",
            value: logs ? formatHoursLong(totalHoursForDay(logs)) : "—",
          },
          { label: "Expected", icon: Target, tone: "purple", value: formatHoursLong(expected) },
          {
            label: "Difference",
            icon: isReached ? TrendingUp : TrendingDown,
            tone: isReached ? "green" : "red",
            value: difference === undefined ? "—" : (isReached ? "+" : "") + formatHoursLong(difference),
          },
          { label: "Entries", icon: ListChecks, tone: "orange", value: logs?.length ?? "—" },
        ]}
      />
      {query.isLoadingError ? (
        <QueryErrorState noun="your timesheet" error={query.error} onRetry={() => query.refetch()} />
      ) : (
        <Grid
          {...grid}
          days={days}
          today={today}
          attendanceByDay={attendanceByDay}
          logsByDay={logsByDay}
          expectedHoursPerDay={shiftSeconds / 3600}
        />
      )}
    </>
  );
}
