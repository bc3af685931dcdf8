import { RotateCcw, ScrollText } from "lucide-react";
import { useMemo, useState } from "react";
import type { AuditLogEntry } from "@/contract/auditLog";
import { ACTIVITY_MODULES } from "@/contract/constants/auditLog";
import { summaryOf } from "@/rules/auditLog/summaryOf";
import { type ActivityFilters, useActivityLog } from "@/ui/data/auditLog";
import { useEmployees, useStaffFilterOptions } from "@/ui/data/team";
import { Button } from "@/ui/kit/Button";
import { formatClockTime, formatDateOnly } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { DateRangeFilter } from "@/ui/kit/fields/DateRangeFilter";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { HUE_CYCLE } from "@/ui/kit/hues";
import { Icon } from "@/ui/kit/Icon";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { fullName } from "@/ui/kit/text";
import { useToday } from "@/ui/kit/useToday";
import { type CsvFile, ExportCsvButton } from "@/ui/modules/reports/ExportCsvButton";
import { toQuotedCsv } from "@/ui/records/exports";
import { QueryState } from "@/ui/records/QueryState";
import { useDebouncedText } from "@/ui/records/useDebouncedText";
import { byDay, dayLabel } from "./activityDays";
import { DayCard, doer } from "./DayCard";

const MODULES = [{ value: "", label: "All modules" }, ...optionsFromNames(Object.keys(ACTIVITY_MODULES))];
const EVERYTHING = { module: "", userId: "", from: "", to: "", q: "" };
const LONGEST_SEARCH = 200;

/** What is loaded of it. */
const fileOf = (entries: readonly AuditLogEntry[]): CsvFile => ({
  name: "Activity-Log.csv",
  table: () => [
    ["Date", "Time", "User", "Module", "Activity"],
    ...entries.map((entry) => [
      formatDateOnly(entry.occurredAt),
      formatClockTime(entry.occurredAt),
      doer(entry),
      entry.module ?? "",
      summaryOf(entry),
    ]),
  ],
  write: (table) => toQuotedCsv(table, "\n"),
});

/** What was done in the firm, and by whom. `module` is what it begins with. */
export function ActivityLogView({ module = "" }: { module?: string }) {
  const [filters, setFilters] = useState<Required<ActivityFilters>>({ ...EVERYTHING, module });
  const narrow = (changes: ActivityFilters) => setFilters((before) => ({ ...before, ...changes }));
  const q = useDebouncedText(filters.q.trim());
  const query = useActivityLog({ ...filters, q });
  const entries = useMemo(() => query.data?.pages.flatMap(({ items }) => items) ?? [], [query.data]);
  // Somebody deleted is named by his entries alone, which other filters may leave out.
  const [chosen, setChosen] = useState<SelectOption>();
  const doers = useDoers(entries, chosen);
  const isFiltered = Object.values(filters).some((value) => value.trim() !== "");

  return (
    <>
      <div className="flex shrink-0 items-center gap-3 border-faint border-b px-5 py-3 narrow:gap-2 narrow:px-4 short:py-2">
        <div className="w-44 shrink-0 narrow:w-33">
          <Select
            aria-label="Module"
            options={MODULES}
            value={filters.module}
            onValueChange={(chosen) => narrow({ module: chosen })}
          />
        </div>
        <div className="w-44 shrink-0 narrow:w-33">
          <Select
            aria-label="User"
            options={doers}
            value={filters.userId}
            onValueChange={(userId) => {
              setChosen(doers.find(({ value }) => value === userId));
              narrow({ userId });
            }}
          />
        </div>
        <DateRangeFilter
          from={filters.from}
          to={filters.to}
          onFromChange={(from) => narrow({ from })}
          onToChange={(to) => narrow({ to })}
        />
        <SearchField
          value={filters.q}
          onChange={(text) => narrow({ q: text })}
          placeholder="Search activity…"
          maxLength={LONGEST_SEARCH}
          className="min-w-0 narrow:basis-25"
        />
        <div className="ml-auto flex shrink-0 gap-2">
          {isFiltered && (
            <Button variant="ghost" title="Reset" onClick={() => setFilters(EVERYTHING)}>
              <Icon icon={RotateCcw} size={14} />
              <span className="narrow:sr-only">Reset</span>
            </Button>
          )}
          <ExportCsvButton file={fileOf(entries)} disabled={entries.length === 0} />
        </div>
      </div>
      <ScreenBody isScrollableByKeys>
        {entries.length > 0 ? (
          <Days entries={entries} />
        ) : (
          <QueryState query={query} noun="the activity log">
            <EmptyState
              icon={ScrollText}
              title="No activity"
              description={
                isFiltered ? "Nothing matches these filters." : "Actions taken in the app will appear here."
              }
            />
          </QueryState>
        )}
        {query.hasNextPage && (
          <Button className="self-center" disabled={query.isLoadingMore} onClick={query.loadMore}>
            {moreLabel(query)}
          </Button>
        )}
      </ScreenBody>
    </>
  );
}

function moreLabel({ isLoadingMore, isFetchNextPageError }: ReturnType<typeof useActivityLog>) {
  if (isLoadingMore) return "Loading…";
  return isFetchNextPageError ? "Couldn't load more. Try again" : "Load more";
}

/** Everybody who works here or has left, and whoever else has done something. */
function useDoers(entries: readonly AuditLogEntry[], chosen?: SelectOption) {
  const staff = useEmployees().data;
  const named = useMemo(
    () => [
      ...(staff ?? []).map((member) => ({ id: member.id, name: fullName(member) })),
      ...(chosen?.value ? [{ id: chosen.value, name: chosen.label }] : []),
      ...entries.flatMap(({ actorUserId: id, actorName: name }) => (id && name ? { id, name } : [])),
    ],
    [staff, chosen, entries],
  );
  return [{ value: "", label: "Everyone" }, ...useStaffFilterOptions(named)];
}

function Days({ entries }: { entries: readonly AuditLogEntry[] }) {
  const today = useToday();
  const days = useMemo(() => byDay(entries), [entries]);
  return days.map((group, index) => (
    <DayCard
      key={group.day}
      label={dayLabel(group.day, today)}
      hue={HUE_CYCLE[index % HUE_CYCLE.length]}
      entries={group.entries}
    />
  ));
}
