import { type ReactNode, useDeferredValue, useState } from "react";
import { buildGrid } from "./buildGrid";
import { cn } from "./cn";
import { formatMonth } from "./dates";
import { formatNumber } from "./numbers";

export const WEEKDAYS = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"];

interface MonthGridProps<Entry> {
  /** "2026-08" */
  month: string;
  /** "2026-08-10" */
  today: string;
  /** The entries of each day, by date: "2026-08-10". */
  entries: ReadonlyMap<string, readonly Entry[]>;
  /** The number of entries that a day shows until the user expands it. */
  collapsedLimit: number;
  /** A note beside the day's number, such as "5/7 Filed". The number then has a red outline. */
  getDayNote?: (day: string, entries: readonly Entry[]) => string | undefined;
  /** Renders an entry, usually as a `CalendarChip`. */
  children: (entry: Entry) => ReactNode;
}

const NO_ENTRIES: readonly never[] = [];
/** A window has room for about this many entries of one day. */
const FIRST_BATCH = 50;

/** A month in the form of a wall calendar. One day at a time can be expanded. */
export function MonthGrid<Entry extends { id: string }>({
  month,
  today,
  entries,
  collapsedLimit,
  getDayNote,
  children,
}: MonthGridProps<Entry>) {
  const [expandedDay, setExpandedDay] = useState<string>();
  // A day may have thousands of entries. When it's expanded, the first ones are rendered immediately, the others
  // shortly afterwards.
  const fullyDrawnDay = useDeferredValue(expandedDay);
  const days = buildGrid(month);
  const weeks = Array.from({ length: 6 }, (_, week) => days.slice(week * 7, week * 7 + 7));
  const isInMonth = (day: string) => day.startsWith(month);
  function dayNumberClasses(day: string, note?: string) {
    if (day === today) return "border-brand bg-brand text-on-brand";
    if (note) return "border-danger text-danger";
    return `border-transparent ${isInMonth(day) ? "text-secondary" : "text-fainter"}`;
  }

  return (
    <section
      aria-label={formatMonth(month)}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll the calendar
      tabIndex={0}
      className="flex min-h-0 flex-1 flex-col overflow-y-auto bg-card -outline-offset-2"
    >
      <div className="sticky top-0 z-1 grid shrink-0 grid-cols-7 border-faint border-y bg-card font-semibold text-[11.5px] text-subtle leading-8 short:leading-7">
        {WEEKDAYS.map((weekday) => (
          <span key={weekday} className="pl-3">
            {weekday}
          </span>
        ))}
      </div>
      {weeks.map((week) => (
        <ol
          key={week[0]}
          // A week that is entirely outside the month is only as high as its entries.
          className={cn(
            "grid grid-cols-7 border-faint border-b last:border-b-0",
            week.some(isInMonth) ? "min-h-28 flex-[1_0_auto]" : "shrink-0",
          )}
        >
          {week.map((day) => {
            const dayEntries = entries.get(day) ?? NO_ENTRIES;
            const note = getDayNote?.(day, dayEntries);
            const isExpanded = day === expandedDay;
            const expandedLimit = day === fullyDrawnDay ? dayEntries.length : FIRST_BATCH;
            const limit = isExpanded ? expandedLimit : collapsedLimit;
            return (
              <li
                key={day}
                aria-current={day === today ? "date" : undefined}
                className={cn(
                  "flex min-w-0 flex-col gap-1 border-faint border-r p-1 last:border-r-0",
                  !isInMonth(day) && "bg-tint",
                )}
              >
                <div className="flex flex-wrap items-center gap-x-1.5 pr-1">
                  <time
                    dateTime={day}
                    className={cn(
                      "min-w-6 rounded-full border text-center font-medium font-mono text-control leading-5.5",
                      dayNumberClasses(day, note),
                    )}
                  >
                    {Number(day.slice(8))}
                  </time>
                  {note && (
                    <span
                      className={cn(
                        "font-semibold text-tiny leading-6",
                        day === today ? "text-brand" : "text-danger",
                      )}
                    >
                      {note}
                    </span>
                  )}
                  {dayEntries.length > collapsedLimit && (
                    <button
                      type="button"
                      aria-expanded={isExpanded}
                      className="ml-auto font-semibold text-brand text-tiny leading-6 hover:underline"
                      onClick={() => setExpandedDay(isExpanded ? undefined : day)}
                    >
                      {isExpanded ? "Show less" : `+${formatNumber(dayEntries.length - collapsedLimit)} more`}
                    </button>
                  )}
                </div>
                {dayEntries.slice(0, limit).map((entry) => (
                  <div key={entry.id} className="[contain-intrinsic-height:36px] [content-visibility:auto]">
                    {children(entry)}
                  </div>
                ))}
              </li>
            );
          })}
        </ol>
      ))}
    </section>
  );
}
