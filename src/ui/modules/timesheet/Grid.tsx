import type { AttendanceRecord } from "@/contract/attendance";
import type { TimesheetLog } from "@/contract/timesheet";
import type { DragRange } from "@/rules/timesheet/timeSlots";
import { DayColumn } from "./DayColumn";
import { DayHeader } from "./DayHeader";
import { TimeTable } from "./TimeTable";
import type { SelectionHandlers } from "./useTimeSelection";

interface GridProps {
  days: readonly string[];
  today: string;
  attendanceByDay: ReadonlyMap<string, AttendanceRecord>;
  logsByDay: ReadonlyMap<string, readonly TimesheetLog[]>;
  dragRange: DragRange | undefined;
  selectionHandlers: SelectionHandlers;
  expectedHoursPerDay: number;
  onLogClick?: (log: TimesheetLog) => void;
}

const NO_LOGS: readonly never[] = [];

/** The user's own timesheet, with a column for each day. The user drags over a column to log time. */
export const Grid = ({
  days,
  today,
  attendanceByDay,
  logsByDay,
  dragRange,
  selectionHandlers,
  expectedHoursPerDay,
  onLogClick,
}: GridProps) => (
  <TimeTable
    corner={
      <>
        Logged
        <br />/ expected
      </>
    }
    columnCount={days.length}
    headers={days.map((day) => (
      <DayHeader
        key={day}
        day={day}
        isToday={day === today}
        logs={logsByDay.get(day) ?? NO_LOGS}
        expectedHours={expectedHoursPerDay}
      />
    ))}
    hasNowLine
  >
    {days.map((day) => (
      <DayColumn
        key={day}
        day={day}
        isToday={day === today}
        isLocked={day > today}
        attendance={attendanceByDay.get(day)}
        logs={logsByDay.get(day) ?? NO_LOGS}
        dragRange={dragRange?.day === day ? dragRange : undefined}
        selectionHandlers={selectionHandlers}
        onLogClick={onLogClick}
      />
    ))}
  </TimeTable>
);
