import { type ReactNode, useLayoutEffect, useRef } from "react";
import { formatHourLabel, HOUR_HEIGHT } from "@/rules/timesheet/timeSlots";
import { useFollowNowLine } from "./useFollowNowLine";

export const HEADER_HEIGHT = 60;
const HOURS_WIDTH = 72;
const MIN_COLUMN_WIDTH = 104;
const HOURS = Array.from({ length: 24 }, (_, hour) => hour);

interface TimeTableProps {
  /** Shown above the hours. */
  corner?: ReactNode;
  columnCount: number;
  /** A `ColumnHeader` for each column. */
  headers: ReactNode;
  hasNowLine: boolean;
  /** A `DayColumn` for each column. */
  children: ReactNode;
}

/** A timeline of 24 hours, with a column for each day or staff member. At first, it is scrolled to the current time. */
export function TimeTable({ corner, columnCount, headers, hasNowLine, children }: TimeTableProps) {
  const scrollAreaRef = useRef<HTMLDivElement>(null);
  useFollowNowLine(scrollAreaRef);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls to today again for another period
  useLayoutEffect(() => {
    const scrollArea = scrollAreaRef.current;
    const today = scrollArea?.querySelector<HTMLElement>("th[aria-current]");
    if (scrollArea && today)
      scrollArea.scrollLeft =
        today.offsetLeft - (scrollArea.clientWidth + HOURS_WIDTH - today.offsetWidth) / 2;
  }, [columnCount]);
  return (
    <div
      ref={scrollAreaRef}
      data-time-table=""
      // Lets the user scroll with the keyboard, even if the timeline contains no buttons.
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the element can be scrolled
      tabIndex={0}
      className="min-h-90 flex-[1_1_0] overflow-auto rounded-card border border-faint bg-card shadow-card"
    >
      <div className="relative" style={{ minWidth: HOURS_WIDTH + columnCount * MIN_COLUMN_WIDTH }}>
        <table className="w-full table-fixed border-separate border-spacing-0">
          <thead>
            <tr style={{ height: HEADER_HEIGHT }}>
              <td
                className="sticky top-0 left-0 z-5 border-faint border-b bg-card pr-3 text-right text-micro text-subtle"
                style={{ width: HOURS_WIDTH }}
              >
                {corner}
              </td>
              {headers}
            </tr>
          </thead>
          <tbody>
            <tr>
              <td className="sticky left-0 z-3 bg-card p-0 pr-3 text-right font-medium text-micro text-subtle">
                {HOURS.map((hour) => (
                  <div key={hour} className="not-first:-translate-y-2" style={{ height: HOUR_HEIGHT }}>
                    {formatHourLabel(hour)}
                  </div>
                ))}
              </td>
              {children}
            </tr>
          </tbody>
        </table>
        {hasNowLine && (
          // The line for the current time, across all columns. The entries cover it, so `DayColumn` draws another line
          // in front of today's entries.
          <div
            className="pointer-events-none absolute right-0 border-red-tint border-t before:absolute before:-top-1.25 before:left-0 before:size-2.25 before:rounded-full before:bg-red"
            style={{ left: HOURS_WIDTH, top: `calc(${HEADER_HEIGHT}px + var(--now) * ${HOUR_HEIGHT}px)` }}
          />
        )}
      </div>
    </div>
  );
}

interface ColumnHeaderProps {
  isToday?: boolean;
  title?: string;
  children: ReactNode;
}

export const ColumnHeader = ({ isToday = false, title, children }: ColumnHeaderProps) => (
  <th
    scope="col"
    title={title}
    aria-current={isToday ? "date" : undefined}
    className={`sticky top-0 z-4 border-faint border-b border-l p-0 font-normal ${isToday ? "bg-brand-tint" : "bg-card"}`}
  >
    {children}
  </th>
);
