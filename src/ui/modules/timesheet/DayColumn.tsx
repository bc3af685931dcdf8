import { memo, type PointerEvent, type Ref, useEffect, useRef } from "react";
import type { AttendanceRecord } from "@/contract/attendance";
import type { TimesheetLog } from "@/contract/timesheet";
import { clampSlot, type DragRange, HOUR_HEIGHT, SLOT_HEIGHT } from "@/rules/timesheet/timeSlots";
import { cn } from "@/ui/kit/cn";
import { LogBlock } from "./LogBlock";
import { PunchMarks } from "./PunchMarks";
import { scrollAtEdges } from "./scrollAtEdges";
import { SelectedTime, TimeKeys } from "./TimeKeys";
import type { SelectionHandlers } from "./useTimeSelection";

interface DayColumnProps {
  ref?: Ref<HTMLTableCellElement>;
  day: string;
  attendance?: AttendanceRecord;
  logs: readonly TimesheetLog[];
  isToday?: boolean;
  /** Nobody logs time that is still to come. */
  isLocked?: boolean;
  /** What is being selected on this day. */
  dragRange?: DragRange;
  /** Without them no time can be selected. */
  selection?: SelectionHandlers;
  onLogClick?: (log: TimesheetLog) => void;
  /** Why it is empty. */
  note?: string;
}

/** One day from midnight to midnight: when somebody was there, and what he worked on. */
export const DayColumn = memo(
  ({
    ref,
    day,
    attendance,
    logs,
    isToday,
    isLocked,
    dragRange,
    selection,
    onLogClick,
    note,
  }: DayColumnProps) => {
    const press = usePress(day, selection);
    const isSelectable = selection && !isLocked;
    return (
      <td
        ref={ref}
        title={isLocked ? "Future dates can't be logged" : undefined}
        className={cn(
          "relative border-faint border-l p-0 align-top",
          isLocked && "cursor-not-allowed bg-tint",
          isToday && "bg-brand-tint",
          isSelectable && "touch-none select-none",
        )}
        style={{ height: 24 * HOUR_HEIGHT, ...HOUR_LINES }}
        {...(isSelectable && press)}
      >
        {isSelectable && <TimeKeys day={day} dragRange={dragRange} selection={selection} />}
        {/* Before the punches: it would cross out the one just made. */}
        {isToday && (
          <div
            className="pointer-events-none absolute inset-x-0 z-2 border-red border-t-2"
            style={{ top: `calc(var(--now) * ${HOUR_HEIGHT}px - 1px)` }}
          />
        )}
        {attendance && <PunchMarks {...attendance} />}
        {note && <p className="sticky top-15 px-2 py-4 text-center text-danger text-small">{note}</p>}
        {logs.map((log) => (
          <LogBlock key={log.id} log={log} onClick={onLogClick} />
        ))}
        {dragRange && <SelectedTime range={dragRange} />}
      </td>
    );
  },
);

/** A line under each hour, a dashed one at its half. */
const HOUR_LINES = {
  backgroundImage: `conic-gradient(at 4px ${HOUR_HEIGHT - 1}px, transparent 180deg, var(--border-faint) 0 270deg, transparent 0), linear-gradient(transparent ${HOUR_HEIGHT - 1}px, var(--border-faint) 0)`,
  backgroundPosition: `0 ${-HOUR_HEIGHT / 2}px, 0 0`,
  backgroundSize: `8px ${HOUR_HEIGHT}px`,
};

/** Selects from where the pointer is pressed to where it is released. The day keeps it, wherever it goes. */
function usePress(day: string, selection: SelectionHandlers | undefined) {
  const { current: pointer } = useRef({ y: 0 });
  const stop = useRef<() => void>(undefined);
  useEffect(() => () => stop.current?.(), []);
  if (!selection) return undefined;

  const slotAt = (column: Element, y: number) =>
    clampSlot(Math.floor((y - column.getBoundingClientRect().top) / SLOT_HEIGHT));
  return {
    onPointerDown(event: PointerEvent) {
      const column = event.currentTarget;
      const view = column.closest("[data-time-table]");
      if (event.button !== 0 || !view) return;
      column.setPointerCapture(event.pointerId);
      pointer.y = event.clientY;
      selection.onDragStart(day, slotAt(column, pointer.y));
      stop.current?.();
      stop.current = scrollAtEdges(view, pointer, () => selection.onDragMove(day, slotAt(column, pointer.y)));
    },
    onPointerMove(event: PointerEvent) {
      if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
      pointer.y = event.clientY;
      selection.onDragMove(day, slotAt(event.currentTarget, pointer.y));
    },
    onPointerUp: selection.onDragEnd,
    onPointerCancel: selection.onDragCancel,
    onLostPointerCapture: () => stop.current?.(),
  };
}
