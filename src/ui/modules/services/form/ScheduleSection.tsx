import type { ReactNode } from "react";
import { flushSync } from "react-dom";
import type { ServiceDueTiming } from "@/contract/constants/services";
import type { ScheduleOverride } from "@/contract/services";
import { maxPeriodDay, type PeriodDays, type SchedulePeriod } from "@/rules/services/schedule";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { fieldClasses } from "@/ui/kit/fields/field";
import { ScheduleTable } from "@/ui/modules/services/ScheduleTable";
import type { usePageForm } from "@/ui/records/useRecordForm";
import {
  changePeriodDay,
  copyFirstPeriodToAll,
  dueTimingOrDefault,
  type serviceFormFields,
} from "./serviceForm";

const DUE_TIMINGS: { value: ServiceDueTiming; title: string; body: string; example: string }[] = [
  {
    value: "After period ends",
    title: "After period ends",
    body: "File after the period closes — e.g. TDS for Apr filed in May",
    example: "e.g. TDS · GSTR-1 · GSTR-3B",
  },
  {
    value: "Within period",
    title: "Within filing period",
    body: "Pay/file before the period ends — e.g. Advance Tax Q1 paid by 15 Jun",
    example: "e.g. Advance Tax instalments",
  },
];
const HEADERS = { startDay: "Start Day", targetDueDay: "Target Day", endDay: "Due Day" };

interface ScheduleSectionProps {
  form: ReturnType<typeof usePageForm<typeof serviceFormFields>>;
  periods: readonly SchedulePeriod[];
  /** The days of periods that differ from the service's days, by the period's key. */
  overrides: ReadonlyMap<string, PeriodDays>;
  /** Undefined after a failed save, because the entered days may have been stored. */
  storedOverrides?: readonly ScheduleOverride[];
  /** Shown instead of the periods until the stored days are loaded. */
  fallback?: ReactNode;
}

/** Edits the days on which each period of the current financial year starts and is due. */
export function ScheduleSection({
  form: { before, values, set },
  periods,
  overrides,
  storedOverrides,
  fallback,
}: ScheduleSectionProps) {
  const dueTiming = dueTimingOrDefault(values);
  /** If a period has overrides, its fields contain only these. The service's days are shown as placeholders. */
  const getShownDays = (period: SchedulePeriod): PeriodDays => overrides.get(period.key) ?? period;

  return (
    <section className="self-start overflow-clip rounded-card border border-faint bg-card pt-3 pb-1 shadow-card min-[1360px]:col-start-2 min-[1360px]:row-span-3 min-[1360px]:row-start-1">
      <div className="px-4">
        <header className="mb-2 flex items-center gap-2.5">
          <h2 className="font-bold text-heading text-primary">Recurring Schedule</h2>
          <Badge variant="info">
            {values.frequency} · {periods.length} periods
          </Badge>
        </header>
        <p className="mb-1 font-medium text-secondary text-small">
          Due Date Timing
          <span className="text-danger" aria-hidden>
            {" *"}
          </span>
        </p>
        <div role="radiogroup" aria-label="Due Date Timing" className="grid gap-1">
          {DUE_TIMINGS.map(({ value, title, body, example }) => (
            <label
              key={value}
              className="grid min-h-8.5 cursor-pointer grid-cols-[16px_132px_1fr_auto] items-center gap-2.5 rounded-control border border-faint px-[11px] text-small text-subtle hover:bg-tint has-checked:border-brand has-checked:bg-brand-tint has-focus-visible:shadow-focus"
            >
              <input
                type="radio"
                name="dueTiming"
                className="size-4 appearance-none rounded-full border-[1.5px] border-input bg-card outline-none checked:border-5 checked:border-brand"
                checked={dueTiming === value}
                onChange={() => set({ dueTiming: value })}
              />
              <strong className="font-semibold text-base text-primary">{title}</strong>
              <span>{body}</span>
              <span>{example}</span>
            </label>
          ))}
        </div>
        <div className="flex items-center justify-between py-2.5 text-small text-subtle">
          Each period can be configured independently
          <Button
            size="sm"
            disabled={periods.length === 0 || !!fallback}
            onClick={() => set(copyFirstPeriodToAll(values, periods, before))}
          >
            Apply first row to all
          </Button>
        </div>
      </div>
      {!fallback && periods.length === 0 && (
        <p className="border-faint border-t px-4 py-6 text-center text-faint">
          Choose a frequency to see the periods of this year.
        </p>
      )}
      {fallback ||
        (periods.length > 0 && (
          <ScheduleTable
            periods={periods}
            dueTiming={dueTiming}
            headers={HEADERS}
            renderDay={(period, name) => (
              <span className="w-10 shrink-0">
                <input
                  inputMode="numeric"
                  autoComplete="off"
                  maxLength={String(maxPeriodDay(values.frequency)).length}
                  aria-label={`${HEADERS[name]}, ${period.periodLabel}`}
                  className={cn(fieldClasses, "h-7 text-center font-mono")}
                  value={getShownDays(period)[name] || ""}
                  // While the field is empty, the service's day applies.
                  placeholder={period[name] ? String(period[name]) : undefined}
                  // Selects the current day, so that typing replaces it.
                  onClick={({ currentTarget }) => currentTarget.select()}
                  onChange={({ target }) => {
                    const text = target.value;
                    const enteredDay = { key: period.key, name, text };
                    flushSync(() =>
                      set((current) =>
                        changePeriodDay(current, periods, enteredDay, before, storedOverrides),
                      ),
                    );
                    // The form has changed "0" to "1", but the user may want to type "07".
                    if (text === "0") target.select();
                  }}
                />
              </span>
            )}
          />
        ))}
    </section>
  );
}
