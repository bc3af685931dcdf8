import type { TimesheetLog } from "@/contract/timesheet";
import { formatHoursAsClock, totalHoursForDay } from "@/rules/timesheet/timeSlots";
import { cn } from "@/ui/kit/cn";
import { formatShortWeekday } from "@/ui/kit/dates";
import { ColumnHeader } from "./TimeTable";

interface DayHeaderProps {
  day: string;
  isToday: boolean;
  logs: readonly TimesheetLog[];
  expectedHours: number;
}

/** The header of a day's column, with the logged and the expected hours. */
export function DayHeader({ day, isToday, logs, expectedHours }: DayHeaderProps) {
  const totalHours = totalHoursForDay(logs);
  const difference = totalHours - expectedHours;
  const isExpectedReached = difference >= 0;
  const differenceText = (isExpectedReached ? "+" : "") + formatHoursAsClock(difference);
  const [totalText, expectedText] = [totalHours, expectedHours].map(formatHoursAsClock);
  const filledPercent = expectedHours > 0 ? Math.min(100, (totalHours / expectedHours) * 100) : 0;
  return (
    <ColumnHeader
      isToday={isToday}
      title={`Expected ${expectedText} · Total ${totalText} · Difference ${differenceText}`}
    >
      <div className="@container">
        <div className="grid grid-cols-[26px_1fr_auto] grid-rows-[16px_26px] items-center gap-x-3 px-3 text-left @max-[164px]:grid-cols-[auto_20px_1fr] @max-[164px]:grid-rows-[24px_16px_8px] @max-[164px]:gap-x-1 @max-[164px]:pr-1.5 @max-[164px]:pl-2">
          <small
            className={cn(
              "justify-self-center text-micro uppercase tracking-[0.06em]",
              isToday ? "text-brand" : "text-subtle",
            )}
          >
            {formatShortWeekday(day)}
          </small>
          <b
            className={cn(
              "row-start-2 text-center font-mono font-semibold text-[15px] leading-6.5 @max-[164px]:row-start-auto @max-[164px]:text-small @max-[164px]:leading-5",
              isToday ? "rounded-full bg-brand text-on-brand" : "text-primary",
            )}
          >
            {Number(day.slice(8))}
          </b>
          <span className="col-span-2 col-start-2 row-start-1 whitespace-nowrap font-medium font-mono text-faint text-small tracking-[-0.02em] @max-[164px]:col-span-full @max-[164px]:col-start-1 @max-[164px]:row-start-2 @max-[164px]:text-tiny">
            <strong className="font-semibold text-primary">{totalText}</strong> / {expectedText}
          </span>
          <span className="h-1 overflow-hidden rounded-full bg-search @max-[164px]:col-span-full @max-[164px]:row-start-3">
            <span
              className={cn("block h-full", isExpectedReached ? "bg-green" : "bg-blue")}
              style={{ width: `${filledPercent}%` }}
            />
          </span>
          <span
            className={cn(
              "-ml-1 font-medium font-mono text-small tracking-[-0.02em] @max-[164px]:col-start-3 @max-[164px]:row-start-1 @max-[164px]:ml-0 @max-[164px]:text-right @max-[164px]:text-tiny",
              isExpectedReached ? "text-success" : "text-danger",
            )}
          >
            {differenceText}
          </span>
        </div>
      </div>
    </ColumnHeader>
  );
}
