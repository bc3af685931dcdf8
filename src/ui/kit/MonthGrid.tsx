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
  /** What stands on each day. */
  entries: ReadonlyMap<string, readonly Entry[]>;
  /** How many of them a day shows before it is unfolded. */
  limit: number;
  /** Says something of a day as a whole, beside its number, which is ringed. */
  noteOf?: (day: string, entries: readonly Entry[]) => string | undefined;
  /** Draws an entry: a `CalendarChip`. */
  children: (entry: Entry) => ReactNode;
}

const NOTHING: readonly never[] = [];
/** As many entries of a day as a window has room for. */
const AT_ONCE = 50;

/** A month as on a wall calendar. One day at a time can be unfolded. */
export function MonthGrid<Entry extends { id: string }>({
  month,
  today,
  entries,
  limit,
  noteOf,
  children,
}: MonthGridProps<Entry>) {
  const [unfolded, setUnfolded] = useState<string>();
  // A return may be due for thousands of clients on one day: those out of sight follow a moment later.
  const drawnWhole = useDeferredValue(unfolded);
  const days = buildGrid(month);
  const weeks = Array.from({ length: 6 }, (_, week) => days.slice(week * 7, week * 7 + 7));
  const isInMonth = (day: string) => day.startsWith(month);
  function numberLook(day: string, note?: string) {
    if (day === today) return "border-brand bg-brand text-on-brand";
    if (note) return "border-danger text-danger";
    return `border-transparent ${isInMonth(day) ? "text-secondary" : "text-fainter"}`;
  }

  return (
    <section
      aria-label={formatMonth(month)}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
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
          // One that holds no day of the month is only as high as what stands there.
          className={cn(
            "grid grid-cols-7 border-faint border-b last:border-b-0",
            week.some(isInMonth) ? "min-h-28 flex-[1_0_auto]" : "shrink-0",
          )}
        >
          {week.map((day) => {
            const all = entries.get(day) ?? NOTHING;
            const note = noteOf?.(day, all);
            const isUnfolded = day === unfolded;
            const drawn = isUnfolded ? (day === drawnWhole ? all.length : AT_ONCE) : limit;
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
                      numberLook(day, note),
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
                  {all.length > limit && (
                    <button
                      type="button"
                      aria-expanded={isUnfolded}
                      className="ml-auto font-semibold text-brand text-tiny leading-6 hover:underline"
                      onClick={() => setUnfolded(isUnfolded ? undefined : day)}
                    >
                      {isUnfolded ? "Show less" : `+${formatNumber(all.length - limit)} more`}
                    </button>
                  )}
                </div>
                {all.slice(0, drawn).map((entry) => (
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
