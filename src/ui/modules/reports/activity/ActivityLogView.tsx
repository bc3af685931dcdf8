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
import { dayLabel, groupEntriesByDay } from "./activityDays";
import { DayCard, getActorName } from "./DayCard";

const MODULES = [{ value: "", label: "All modules" }, ...optionsFromNames(Object.keys(ACTIVITY_MODULES))];
const NO_FILTERS = { module: "", userId: "", from: "", to: "", q: "" };
const MAX_SEARCH_LENGTH = 200;

/** Exports only the entries that are already loaded. */
const createExportFile = (entries: readonly AuditLogEntry[]): CsvFile => ({
  name: "Activity-Log.csv",
  getRows: () => [
    ["Date", "Time", "User", "Module", "Activity"],
    ...entries.map((entry) => [
      formatDateOnly(entry.occurredAt),
      formatClockTime(entry.occurredAt),
      getActorName(entry),
      entry.module ?? "",
      summaryOf(entry),
    ]),
  ],
  toText: (table) => toQuotedCsv(table, "\n"),
});

/** Shows the audit log of the firm. `module` is the initial filter. */
export function ActivityLogView({ module = "" }: { module?: string }) {
  const [filters, setFilters] = useState<Required<ActivityFilters>>({ ...NO_FILTERS, module });
  const changeFilters = (changes: ActivityFilters) => setFilters((previous) => ({ ...previous, ...changes }));
  const searchText = useDebouncedText(filters.q.trim());
  const query = useActivityLog({ ...filters, q: searchText });
  const entries = useMemo(() => query.data?.pages.flatMap(({ items }) => items) ?? [], [query.data]);
  // The name of a deleted staff member is only known from their entries. Another filter may hide these, so the selected
  // option is stored with its name.
  const [selectedUser, setSelectedUser] = useState<SelectOption>();
  const actorOptions = useActorOptions(entries, selectedUser);
  const isFiltered = Object.values(filters).some((value) => value.trim() !== "");

  return (
    <>
      <div className="flex shrink-0 items-center gap-3 border-faint border-b px-5 py-3 narrow:gap-2 narrow:px-4 short:py-2">
        <div className="w-44 shrink-0 narrow:w-33">
          <Select
            aria-label="Module"
            options={MODULES}
            value={filters.module}
            onValueChange={(module) => changeFilters({ module: module })}
          />
        </div>
        <div className="w-44 shrink-0 narrow:w-33">
          <Select
            aria-label="User"
            options={actorOptions}
            value={filters.userId}
            onValueChange={(userId) => {
              setSelectedUser(actorOptions.find(({ value }) => value === userId));
              changeFilters({ userId });
            }}
          />
        </div>
        <DateRangeFilter
          from={filters.from}
          to={filters.to}
          onFromChange={(from) => changeFilters({ from })}
          onToChange={(to) => changeFilters({ to })}
        />
        <SearchField
          value={filters.q}
          onChange={(text) => changeFilters({ q: text })}
          placeholder="Search activity…"
          maxLength={MAX_SEARCH_LENGTH}
          className="min-w-0 narrow:basis-25"
        />
        <div className="ml-auto flex shrink-0 gap-2">
          {isFiltered && (
            <Button variant="ghost" title="Reset" onClick={() => setFilters(NO_FILTERS)}>
              <Icon icon={RotateCcw} size={14} />
              <span className="narrow:sr-only">Reset</span>
            </Button>
          )}
          <ExportCsvButton file={createExportFile(entries)} disabled={entries.length === 0} />
        </div>
      </div>
      <ScreenBody isScrollableByKeys>
        {entries.length > 0 ? (
          <ActivityDays entries={entries} />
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
            {loadMoreLabel(query)}
          </Button>
        )}
      </ScreenBody>
    </>
  );
}

function loadMoreLabel({ isLoadingMore, isFetchNextPageError }: ReturnType<typeof useActivityLog>) {
  if (isLoadingMore) return "Loading…";
  return isFetchNextPageError ? "Couldn't load more. Try again" : "Load more";
}

/** The options of the user filter: all staff members, including former ones, and all other users in the entries. */
function useActorOptions(entries: readonly AuditLogEntry[], selectedUser?: SelectOption) {
  const employees = useEmployees().data;
  const actors = useMemo(
    () => [
      ...(employees ?? []).map((member) => ({ id: member.id, name: fullName(member) })),
      ...(selectedUser?.value ? [{ id: selectedUser.value, name: selectedUser.label }] : []),
      ...entries.flatMap(({ actorUserId: id, actorName: name }) => (id && name ? { id, name } : [])),
    ],
    [employees, selectedUser, entries],
  );
  return [{ value: "", label: "Everyone" }, ...useStaffFilterOptions(actors)];
}

function ActivityDays({ entries }: { entries: readonly AuditLogEntry[] }) {
  const today = useToday();
  const days = useMemo(() => groupEntriesByDay(entries), [entries]);
  return days.map((day, index) => (
    <DayCard
      key={day.day}
      label={dayLabel(day.day, today)}
      hue={HUE_CYCLE[index % HUE_CYCLE.length]}
      entries={day.entries}
    />
  ));
}
