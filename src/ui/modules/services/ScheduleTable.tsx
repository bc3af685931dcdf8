import type { ReactNode } from "react";
import { formatDate, type PeriodDayField, type SchedulePeriod } from "@/rules/services/schedule";
import { Badge } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";

const DAY_COLUMNS = [
  { name: "startDay", date: "startDate", dateClass: "" },
  { name: "targetDueDay", date: "targetDate", dateClass: "text-warning" },
  { name: "endDay", date: "endDate", dateClass: "text-danger" },
] as const;

interface ScheduleTableProps {
  periods: readonly SchedulePeriod[];
  /** Such as "After period ends". */
  dueTiming?: string;
  headers: Record<PeriodDayField, string>;
  /** Renders a day, such as 7. Its date is shown beside it. */
  renderDay: (period: SchedulePeriod, name: PeriodDayField) => ReactNode;
  highlightsCurrent?: boolean;
}

/** The periods of a financial year, with the days and dates on which their work starts and is due. */
export const ScheduleTable = ({
  periods,
  dueTiming,
  headers,
  renderDay,
  highlightsCurrent,
}: ScheduleTableProps) => (
  // The rows are low, so that twelve months fit on the screen.
  <section
    aria-label="Periods"
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it sideways
    tabIndex={0}
    className="overflow-x-auto -outline-offset-2"
  >
    <table
      className={cn(
        "w-full table-fixed border-separate border-spacing-0 text-left text-control leading-4",
        highlightsCurrent ? "min-w-208" : "min-w-190",
      )}
    >
      <thead>
        <tr className="*:h-8 *:border-faint *:border-y *:bg-tint *:px-2 *:first:pl-4 *:font-semibold *:text-[11.5px] *:text-subtle">
          <th className={highlightsCurrent ? "w-54" : "w-37"}>Period</th>
          <th className="w-30">Due In</th>
          {DAY_COLUMNS.map(({ name }) => (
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
              highlightsCurrent && period.isCurrent && "bg-brand-tint",
            )}
          >
            <th scope="row" className="font-normal">
              <span className="flex items-center gap-1.5 whitespace-nowrap font-semibold text-primary">
                {period.periodLabel}
                {highlightsCurrent && period.isCurrent && <Badge variant="brand">Current</Badge>}
              </span>
              <Subline>{period.subLabel}</Subline>
            </th>
            <td>
              {period.dueInLabel}
              <Subline>{dueTiming?.toLowerCase() ?? "—"}</Subline>
            </td>
            {DAY_COLUMNS.map(({ name, date, dateClass }) => {
              const dayDate = period[date];
              return (
                <td key={name}>
                  {/* The scroll margin keeps the date visible when the Tab key moves the focus to a field. */}
                  <span className="flex items-center gap-2 whitespace-nowrap [&_input]:scroll-mr-28">
                    {renderDay(period, name)}
                    <span className={cn("font-mono text-small tracking-[-0.02em]", dateClass)}>
                      {dayDate ? formatDate(dayDate) : "—"}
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

const Subline = ({ children }: { children: string }) => (
  <small className="block text-faint text-tiny leading-3.5">{children}</small>
);
