import { memo, type PointerEvent, type Ref, useEffect, useRef } from "react";
import type { AttendanceRecord } from "@/contract/attendance";
import type { TimesheetLog } from "@/contract/timesheet";
import { clampSlot, type DragRange, HOUR_HEIGHT, SLOT_HEIGHT } from "@/rules/timesheet/timeSlots";
import { cn } from "@/ui/kit/cn";
import { LogBlock } from "./LogBlock";
import { PunchMarks } from "./PunchMarks";
import { scrollAtEdges } from "./scrollAtEdges";
import { KeyboardTimeSelection, SelectedTime } from "./TimeSelection";
import type { SelectionHandlers } from "./useTimeSelection";

interface DayColumnProps {
  ref?: Ref<HTMLTableCellElement>;
  day: string;
  attendance?: AttendanceRecord;
  logs: readonly TimesheetLog[];
  isToday?: boolean;
  /** Whether the day is in the future, so that no time can be logged. */
  isLocked?: boolean;
  /** The time that the user is selecting on this day. */
  dragRange?: DragRange;
  /** Without them, the user can't select time. */
  selectionHandlers?: SelectionHandlers;
  onLogClick?: (log: TimesheetLog) => void;
  /** Explains why the column is empty. */
  note?: string;
}

/** The timeline of one day, with a staff member's punches and timesheet entries. */
export const DayColumn = memo(
  ({
    ref,
    day,
    attendance,
    logs,
    isToday,
    isLocked,
    dragRange,
    selectionHandlers,
    onLogClick,
    note,
  }: DayColumnProps) => {
    const pointerHandlers = useDragSelection(day, selectionHandlers);
    const isSelectable = selectionHandlers && !isLocked;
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
        {...(isSelectable && pointerHandlers)}
      >
        {isSelectable && (
          <KeyboardTimeSelection day={day} dragRange={dragRange} selectionHandlers={selectionHandlers} />
        )}
        {/* The line for the current time. Rendered after the punches, it would cover the latest one. */}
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

/** A line below each hour, and a dashed line at each half hour. */
const HOUR_LINES = {
  backgroundImage: `conic-gradient(at 4px ${HOUR_HEIGHT - 1}px, transparent 180deg, var(--border-faint) 0 270deg, transparent 0), linear-gradient(transparent ${HOUR_HEIGHT - 1}px, var(--border-faint) 0)`,
  backgroundPosition: `0 ${-HOUR_HEIGHT / 2}px, 0 0`,
  backgroundSize: `8px ${HOUR_HEIGHT}px`,
};

/** Selects time by dragging. The selection stays on its day, even if the pointer moves over another column. */
function useDragSelection(day: string, selectionHandlers: SelectionHandlers | undefined) {
  const { current: pointerPosition } = useRef({ y: 0 });
  const stopScrolling = useRef<() => void>(undefined);
  useEffect(() => () => stopScrolling.current?.(), []);
  if (!selectionHandlers) return undefined;

  const slotAt = (column: Element, y: number) =>
    clampSlot(Math.floor((y - column.getBoundingClientRect().top) / SLOT_HEIGHT));
  return {
    onPointerDown(event: PointerEvent) {
      const column = event.currentTarget;
      const scrollArea = column.closest("[data-time-table]");
      if (event.button !== 0 || !scrollArea) return;
      column.setPointerCapture(event.pointerId);
      pointerPosition.y = event.clientY;
      selectionHandlers.onDragStart(day, slotAt(column, pointerPosition.y));
      stopScrolling.current?.();
      stopScrolling.current = scrollAtEdges(scrollArea, pointerPosition, () =>
        selectionHandlers.onDragMove(day, slotAt(column, pointerPosition.y)),
      );
    },
    onPointerMove(event: PointerEvent) {
      if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
      pointerPosition.y = event.clientY;
      selectionHandlers.onDragMove(day, slotAt(event.currentTarget, pointerPosition.y));
    },
    onPointerUp: selectionHandlers.onDragEnd,
    onPointerCancel: selectionHandlers.onDragCancel,
    onLostPointerCapture: () => stopScrolling.current?.(),
  };
}
