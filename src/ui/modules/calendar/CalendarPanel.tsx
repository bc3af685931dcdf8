import { CalendarDays, CircleCheck, Clock } from "lucide-react";
import type { ReactNode } from "react";
import type { ProgressFilter } from "@/rules/calendar/tasksDueInMonth";
import { categoryHue } from "@/rules/services/categoryHue";
import type { Person } from "@/rules/tasks/taskPeople";
import { useAuthStore } from "@/ui/data/authStore";
import { useStaffFilterOptions } from "@/ui/data/team";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { formatDateOnly, formatWeekday } from "@/ui/kit/dates";
import { Select } from "@/ui/kit/fields/Select";
import { HUES } from "@/ui/kit/hues";
import { Icon } from "@/ui/kit/Icon";
import { formatNumber } from "@/ui/kit/numbers";

const PROGRESS_FILTERS = [
  { id: "all", label: "All Events", icon: CalendarDays },
  { id: "scheduled", label: "Scheduled", icon: Clock },
  { id: "completed", label: "Completed", icon: CircleCheck },
] as const;

export const ALL_USERS = "all";

interface CalendarPanelProps {
  today: string;
  onToday: () => void;
  /** The assignees of all tasks, including staff members who have left the firm. */
  assignees: readonly Person[];
  userFilter: string;
  onUserFilterChange: (userFilter: string) => void;
  progress: ProgressFilter;
  onProgressChange: (progress: ProgressFilter) => void;
  /** Returns undefined while the tasks are loading. */
  getTaskCount: (progress: ProgressFilter) => number | undefined;
  categories: readonly string[];
  /** The small month above the filters. */
  children: ReactNode;
}

/** The filters beside the calendar, and the colours of the service categories. */
export function CalendarPanel({
  today,
  onToday,
  assignees,
  userFilter,
  onUserFilterChange,
  progress,
  onProgressChange,
  getTaskCount,
  categories,
  children,
}: CalendarPanelProps) {
  const userId = useAuthStore((store) => store.userId);
  const staffOptions = useStaffFilterOptions(assignees).map((option) =>
    option.value === userId ? { ...option, label: `${option.label} (Me)` } : option,
  );

  return (
    <aside
      aria-label="Calendar filters"
      className="flex w-75 shrink-0 flex-col gap-5 overflow-y-auto border-faint border-r pt-4 pr-2.5 pb-5 pl-5 [scrollbar-gutter:stable] narrow:w-56 narrow:pr-1.5 narrow:pl-4 short:gap-3 short:pt-2 short:pb-3"
    >
      <div className="flex items-center justify-between gap-2">
        <time dateTime={today} className="font-semibold text-primary">
          {formatWeekday(today)}, <span className="whitespace-nowrap">{formatDateOnly(today)}</span>
        </time>
        <Button size="sm" onClick={onToday}>
          Today
        </Button>
      </div>

      {children}

      <section>
        <h2 className="mb-2 font-semibold text-base text-primary">Filters</h2>
        <div className="*:border-faint *:bg-card">
          <Select
            aria-label="Filter by user"
            options={[{ value: ALL_USERS, label: "All Users" }, ...staffOptions]}
            value={userFilter}
            onValueChange={onUserFilterChange}
          />
        </div>
        <div className="mt-2 grid gap-0.5">
          {PROGRESS_FILTERS.map(({ id, label, icon }) => {
            const isActive = id === progress;
            const count = getTaskCount(id);
            return (
              <button
                key={id}
                type="button"
                aria-pressed={isActive}
                onClick={() => onProgressChange(isActive ? "all" : id)}
                className={cn(
                  "flex h-8.5 items-center gap-2.5 rounded-control px-3",
                  isActive ? "bg-brand-tint font-semibold text-brand" : "text-muted hover:bg-search",
                )}
              >
                <Icon icon={icon} size={15} />
                {label}
                <span className="ml-auto font-medium font-mono text-small">
                  {count !== undefined && formatNumber(count)}
                </span>
              </button>
            );
          })}
        </div>
      </section>

      {categories.length > 0 && (
        <section>
          <h2 className="mb-2 font-semibold text-base text-primary">Categories</h2>
          <ul className="grid grid-cols-2 gap-x-3 gap-y-2 narrow:grid-cols-1">
            {categories.map((category) => (
              <li key={category} className="flex min-w-0 items-center gap-2 text-small">
                <span className={cn("size-2 shrink-0 rounded-full", HUES[categoryHue(category)].solid)} />
                <span className="truncate">{category}</span>
              </li>
            ))}
          </ul>
        </section>
      )}
    </aside>
  );
}
