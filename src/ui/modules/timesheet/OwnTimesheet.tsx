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
import { listDays } from "./timesheetRange";
import type { SelectionHandlers } from "./useTimeSelection";
import { useTodayInIndia } from "./useTodayInIndia";

interface OwnTimesheetProps {
  from: string;
  to: string;
  dragRange: DragRange | undefined;
  selectionHandlers: SelectionHandlers;
  onLogClick?: (log: TimesheetLog) => void;
}

/** The user's own timesheet for some days, with the logged and the expected hours. */
export function OwnTimesheet({ from, to, ...grid }: OwnTimesheetProps) {
  const userId = useAuthStore((store) => store.userId);
  const query = useTimesheetList({ from, to });
  const attendance = useAttendanceList({ id: userId, from, to }).data;
  const today = useTodayInIndia();
  const shift = useOwnShift();
  const shiftSeconds = shift ? shiftDurationSeconds(shift) : 0;

  const logs = query.data;
  const days = useMemo(() => listDays(from, to), [from, to]);
  // The server sends the latest entry first. The Tab key has to go through a day from morning to evening.
  const logsByDay = useMemo(
    () => new Map(days.map((day) => [day, (logs ?? []).filter(({ date }) => date === day).reverse()])),
    [days, logs],
  );
  const attendanceByDay = useMemo(() => new Map(attendance?.map((row) => [row.date, row])), [attendance]);

  // Like the logged hours, these are added up before the division. Otherwise, a rounding error could show a difference
  // for a week that was logged completely.
  const expectedHours = (shiftSeconds * days.length) / 3600;
  const differenceHours = logs && totalHoursForDay(logs) - expectedHours;
  const isExpectedReached = (differenceHours ?? 0) >= 0;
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
          { label: "Expected", icon: Target, tone: "purple", value: formatHoursLong(expectedHours) },
          {
            label: "Difference",
            icon: isExpectedReached ? TrendingUp : TrendingDown,
            tone: isExpectedReached ? "green" : "red",
            value:
              differenceHours === undefined
                ? "—"
                : (isExpectedReached ? "+" : "") + formatHoursLong(differenceHours),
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
