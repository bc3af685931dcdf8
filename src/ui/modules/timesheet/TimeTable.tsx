import { type ReactNode, useLayoutEffect, useRef } from "react";
import { formatHourLabel, HOUR_HEIGHT } from "@/rules/timesheet/timeSlots";
import { useFollowNowLine } from "./useFollowNowLine";

export const HEAD_HEIGHT = 60;
const HOURS_WIDTH = 72;
const LEAST_COLUMN_WIDTH = 104;
const HOURS = Array.from({ length: 24 }, (_, hour) => hour);

interface TimeTableProps {
  /** Above the hours. */
  corner?: ReactNode;
  columns: number;
  /** One `ColumnHead` for each column. */
  heads: ReactNode;
  hasNowLine: boolean;
  /** One `DayColumn` for each. */
  children: ReactNode;
}

/** The hours of a day from top to bottom, with a column for each day or person. It opens at the time of day. */
export function TimeTable({ corner, columns, heads, hasNowLine, children }: TimeTableProps) {
  const area = useRef<HTMLDivElement>(null);
  useFollowNowLine(area);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a month came in place of a week
  useLayoutEffect(() => {
    const view = area.current;
    const today = view?.querySelector<HTMLElement>("th[aria-current]");
    if (view && today)
      view.scrollLeft = today.offsetLeft - (view.clientWidth + HOURS_WIDTH - today.offsetWidth) / 2;
  }, [columns]);
  return (
    <div
      ref={area}
      data-time-table=""
      // Where there is nothing to press, the keys scroll it all the same.
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
      tabIndex={0}
      className="min-h-90 flex-[1_1_0] overflow-auto rounded-card border border-faint bg-card shadow-card"
    >
      <div className="relative" style={{ minWidth: HOURS_WIDTH + columns * LEAST_COLUMN_WIDTH }}>
        <table className="w-full table-fixed border-separate border-spacing-0">
          <thead>
            <tr style={{ height: HEAD_HEIGHT }}>
              <td
                className="sticky top-0 left-0 z-5 border-faint border-b bg-card pr-3 text-right text-micro text-subtle"
                style={{ width: HOURS_WIDTH }}
              >
                {corner}
              </td>
              {heads}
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
          // Behind the entries. On today's column another one stands before them.
          <div
            className="pointer-events-none absolute right-0 border-red-tint border-t before:absolute before:-top-1.25 before:left-0 before:size-2.25 before:rounded-full before:bg-red"
            style={{ left: HOURS_WIDTH, top: `calc(${HEAD_HEIGHT}px + var(--now) * ${HOUR_HEIGHT}px)` }}
          />
        )}
      </div>
    </div>
  );
}

interface ColumnHeadProps {
  isToday?: boolean;
  title?: string;
  children: ReactNode;
}

export const ColumnHead = ({ isToday = false, title, children }: ColumnHeadProps) => (
  <th
    scope="col"
    title={title}
    aria-current={isToday ? "date" : undefined}
    className={`sticky top-0 z-4 border-faint border-b border-l p-0 font-normal ${isToday ? "bg-brand-tint" : "bg-card"}`}
  >
    {children}
  </th>
);
