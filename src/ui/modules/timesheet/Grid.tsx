import type { AttendanceRecord } from "@/contract/attendance";
import type { TimesheetLog } from "@/contract/timesheet";
import type { DragRange } from "@/rules/timesheet/timeSlots";
import { DayColumn } from "./DayColumn";
import { DayHead } from "./DayHead";
import { TimeTable } from "./TimeTable";
import type { SelectionHandlers } from "./useTimeSelection";

interface GridProps {
  days: readonly string[];
  today: string;
  attendanceByDay: ReadonlyMap<string, AttendanceRecord>;
  logsByDay: ReadonlyMap<string, readonly TimesheetLog[]>;
  dragRange: DragRange | undefined;
  selection: SelectionHandlers;
  expectedHoursPerDay: number;
  onLogClick?: (log: TimesheetLog) => void;
}

const NOTHING: readonly never[] = [];

/** The user's days side by side. Pressing and dragging selects time to log. */
export const Grid = ({
  days,
  today,
  attendanceByDay,
  logsByDay,
  dragRange,
  selection,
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
    columns={days.length}
    heads={days.map((day) => (
      <DayHead
        key={day}
        day={day}
        isToday={day === today}
        logs={logsByDay.get(day) ?? NOTHING}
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
        logs={logsByDay.get(day) ?? NOTHING}
        dragRange={dragRange?.day === day ? dragRange : undefined}
        selection={selection}
        onLogClick={onLogClick}
      />
    ))}
  </TimeTable>
);
