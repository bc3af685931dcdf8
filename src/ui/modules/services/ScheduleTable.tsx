import type { ReactNode } from "react";
import { formatDate, type PeriodDayField, type SchedulePeriod } from "@/rules/services/schedule";
import { Badge } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";

const DAYS = [
  { name: "startDay", date: "startDate", look: "" },
  { name: "targetDueDay", date: "targetDate", look: "text-warning" },
  { name: "endDay", date: "endDate", look: "text-danger" },
] as const;

interface ScheduleTableProps {
  periods: readonly SchedulePeriod[];
  /** "After period ends" */
  dueTiming?: string;
  /** What each day is called. */
  headers: Record<PeriodDayField, string>;
  /** Stands before the date that the day gives. */
  day: (period: SchedulePeriod, name: PeriodDayField) => ReactNode;
  marksCurrent?: boolean;
}

/** The periods of a financial year, each with its days and the dates that they give. */
export const ScheduleTable = ({ periods, dueTiming, headers, day, marksCurrent }: ScheduleTableProps) => (
  // Twelve months fit without scrolling.
  <section
    aria-label="Periods"
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it sideways
    tabIndex={0}
    className="overflow-x-auto -outline-offset-2"
  >
    <table
      className={cn(
        "w-full table-fixed border-separate border-spacing-0 text-left text-control leading-4",
        marksCurrent ? "min-w-208" : "min-w-190",
      )}
    >
      <thead>
        <tr className="*:h-8 *:border-faint *:border-y *:bg-tint *:px-2 *:first:pl-4 *:font-semibold *:text-[11.5px] *:text-subtle">
          <th className={marksCurrent ? "w-54" : "w-37"}>Period</th>
          <th className="w-30">Due In</th>
          {DAYS.map(({ name }) => (
            <th key={name}>{headers[name]}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {periods.map((period) => (
          <tr
            key={period.key}
            className={cn(
              "*:h-10 *:border-faintest *:border-b *:px-2 *:first:pl-4 last:[&>:is(td,th)]:border-b-0",
              marksCurrent && period.isCurrent && "bg-brand-tint",
            )}
          >
            <th scope="row" className="font-normal">
              <span className="flex items-center gap-1.5 whitespace-nowrap font-semibold text-primary">
                {period.periodLabel}
                {marksCurrent && period.isCurrent && <Badge variant="brand">Current</Badge>}
              </span>
              <Under>{period.subLabel}</Under>
            </th>
            <td>
              {period.dueInLabel}
              <Under>{dueTiming?.toLowerCase() ?? "—"}</Under>
            </td>
            {DAYS.map(({ name, date, look }) => {
              const given = period[date];
              return (
                <td key={name}>
                  {/* Whoever goes to the day by key sees its date too, where the table scrolls. */}
                  <span className="flex items-center gap-2 whitespace-nowrap [&_input]:scroll-mr-28">
                    {day(period, name)}
                    <span className={cn("font-mono text-small tracking-[-0.02em]", look)}>
                      {given ? formatDate(given) : "—"}
                    </span>
                  </span>
                </td>
              );
            })}
          </tr>
        ))}
      </tbody>
    </table>
  </section>
);

const Under = ({ children }: { children: string }) => (
  <small className="block text-faint text-tiny leading-3.5">{children}</small>
);
