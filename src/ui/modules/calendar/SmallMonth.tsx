import { shiftMonth } from "@/rules/calendar/months";
import { buildGrid } from "@/ui/kit/buildGrid";
import { cn } from "@/ui/kit/cn";
import { formatMonth } from "@/ui/kit/dates";
import { MonthArrowButton } from "@/ui/kit/MonthArrowButton";
import { WEEKDAYS } from "@/ui/kit/MonthGrid";

interface SmallMonthProps {
  month: string;
  onMonthChange: (month: string) => void;
  today: string;
  /** The days on which tasks are due. */
  markedDays: { has: (day: string) => boolean };
}

const CELL_CLASS = "w-7 leading-7 narrow:w-6 narrow:leading-6";

/** A small month that marks the days with tasks. */
export function SmallMonth({ month, onMonthChange, today, markedDays }: SmallMonthProps) {
  const grid = buildGrid(month);
  // Most months don't need the sixth week of the grid.
  const days = grid[35].startsWith(month) ? grid : grid.slice(0, 35);
  return (
    <section aria-label="Month at a glance">
      <div className="flex items-center justify-between">
        <MonthArrowButton direction="previous" onClick={() => onMonthChange(shiftMonth(month, -1))} />
        <h2 className="font-semibold text-base text-primary">{formatMonth(month)}</h2>
        <MonthArrowButton direction="next" onClick={() => onMonthChange(shiftMonth(month, 1))} />
      </div>
      <div aria-hidden className="grid grid-cols-7 justify-items-center text-center">
        {WEEKDAYS.map((weekday) => (
          <span key={weekday} className={cn("mb-1 font-semibold text-micro text-subtle", CELL_CLASS)}>
            {weekday[0]}
          </span>
        ))}
      </div>
      <ol className="grid grid-cols-7 justify-items-center text-center">
        {days.map((day) => {
          const isToday = day === today;
          return (
            <li
              key={day}
              aria-current={isToday ? "date" : undefined}
              className={cn(
                "relative mb-1 rounded-control font-medium font-mono text-small",
                CELL_CLASS,
                isToday
                  ? "bg-brand text-on-brand"
                  : day.startsWith(month)
                    ? "text-secondary"
                    : "text-fainter",
              )}
            >
              <time dateTime={day}>{Number(day.slice(8))}</time>
              {markedDays.has(day) && (
                <span
                  className={cn(
                    "absolute bottom-0.5 left-[calc(50%-2px)] size-1 rounded-full",
                    isToday ? "bg-on-brand" : "bg-current opacity-60",
                  )}
                />
              )}
            </li>
          );
        })}
      </ol>
    </section>
  );
}
