import { ChevronDown, ChevronRight, Flag, Trash2 } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import type { TaskStatus } from "@/contract/constants/tasks";
import type { SprintPlannerEntry } from "@/contract/sprintPlanner";
import {
  groupByMember,
  percentDone,
  type ScorecardGroup,
  type StatusCounts,
  shortTaskCode,
  tally,
} from "@/rules/sprintPlanner/scorecard";
import { Avatar } from "@/ui/kit/Avatar";
import { ProgressRing } from "@/ui/kit/charts/ProgressRing";
import { cn } from "@/ui/kit/cn";
import { formatDateOnly } from "@/ui/kit/dates";
import { TONE_CLASSES } from "@/ui/kit/hues";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { formatNumber } from "@/ui/kit/numbers";
import { badgeColumn, codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { UnpagedTable } from "@/ui/kit/tables/UnpagedTable";
import { personInitials } from "@/ui/kit/text";
import { LIST_STATUS_TONES } from "@/ui/modules/tasks/TaskStatusBadge";
import { RemoveFromPlannerButton } from "./RemoveFromPlannerButton";

type PillTone = "neutral" | "warning" | "success" | "danger";

const COUNT_COLUMNS: { counter: keyof StatusCounts; header: string; title?: string; tone: PillTone }[] = [
  { counter: "total", header: "Total", tone: "neutral" },
  { counter: "pending", header: "Pending", tone: "danger" },
  { counter: "inProgress", header: "Progress", title: "In Progress", tone: "warning" },
  { counter: "review", header: "Review", title: "Sent for Review", tone: "neutral" },
  { counter: "returnForCorrection", header: "RC", title: "Return for Correction", tone: "warning" },
  { counter: "completed", header: "Completed", tone: "success" },
  { counter: "onHold", header: "On Hold", tone: "neutral" },
  { counter: "cancelled", header: "Cancelled", tone: "neutral" },
];

interface TeamScorecardBoardProps {
  date: string;
  /** The tasks that are planned for this date. */
  entries: readonly SprintPlannerEntry[];
  onRemove: (entryId: string) => Promise<unknown>;
  emptyState: ReactNode;
}

/** The progress of each staff member on a day. Expanded rows stay expanded when another day is shown. */
export function TeamScorecardBoard({ date, entries, onRemove, emptyState }: TeamScorecardBoardProps) {
  const [expandedKeys, setExpandedKeys] = useState<ReadonlySet<string>>(new Set());
  const groups = useMemo(() => groupByMember(entries), [entries]);
  const dayTotals = useMemo(() => tally(entries), [entries]);

  if (entries.length === 0) return emptyState;

  const toggleMember = (key: string) =>
    setExpandedKeys((previous) => {
      const next = new Set(previous);
      if (!next.delete(key)) next.add(key);
      return next;
    });

  return (
    <section className="min-w-205 shrink-0 overflow-clip rounded-card border border-faint bg-card shadow-card">
      <header className="flex flex-wrap items-center gap-x-3.5 gap-y-3 py-3 pr-3 pl-4">
        <IconTile icon={Flag} hue="orange" size={44} />
        <div>
          <h2 className="font-bold text-primary text-title tracking-[-0.015em]">Team Scorecard</h2>
          <p className="text-subtle">Let's Crush It!</p>
        </div>
        <div className="ml-auto flex items-center gap-6 rounded-card border border-faint bg-tint py-2 pr-3 pl-4">
          <div>
            <h3 className="mb-1 font-semibold text-secondary text-small">
              {formatDateOnly(date)} Task Activity
            </h3>
            <dl className="flex gap-6">
              <Figure value={dayTotals.total} label="Task Assigned" />
              <Figure value={dayTotals.completed} label="Task Completed" />
            </dl>
          </div>
          <ProgressRing percent={percentDone(dayTotals)} />
        </div>
      </header>

      <table className="w-full table-fixed border-separate border-spacing-0">
        <thead>
          {/* The negative `top` is the screen's padding, so that the header sticks to the screen's edge. */}
          <tr className="h-9.5 text-left text-[11.5px] text-subtle *:sticky *:-top-3 short:*:-top-2 *:z-1 *:border-faint *:border-y *:bg-tint *:font-semibold">
            <th className="w-10" />
            <th className="w-[17%] pr-3">Team Member</th>
            {COUNT_COLUMNS.map(({ counter, header, title }) => (
              <th key={counter} title={title} className="text-center">
                {header}
              </th>
            ))}
            <th className="w-39 pl-2">Progress</th>
          </tr>
        </thead>
        <tbody>
          {groups.map((group) => (
            <MemberRows
              key={group.key}
              group={group}
              isExpanded={expandedKeys.has(group.key)}
              onToggle={() => toggleMember(group.key)}
              onRemove={onRemove}
            />
          ))}
        </tbody>
      </table>
    </section>
  );
}

const Figure = ({ value, label }: { value: number; label: string }) => (
  <div className="flex flex-col-reverse">
    <dt className="text-small text-subtle">{label}</dt>
    <dd className="font-bold text-figure text-primary tracking-[-0.02em]">{formatNumber(value)}</dd>
  </div>
);

interface MemberRowsProps extends Pick<TeamScorecardBoardProps, "onRemove"> {
  group: ScorecardGroup;
  isExpanded: boolean;
  onToggle: () => void;
}

function MemberRows({ group: { name, entries, counts }, isExpanded, onToggle, onRemove }: MemberRowsProps) {
  return (
    <>
      <tr
        className="group/row h-12 cursor-pointer *:border-faintest *:border-b *:group-hover/row:bg-tint"
        onClick={onToggle}
      >
        <td className="pl-3">
          {/* Makes the row usable with the keyboard. The row handles the click. */}
          <button
            type="button"
            aria-expanded={isExpanded}
            aria-label={`Tasks of ${name}`}
            className="grid size-6 scroll-mt-12 place-items-center rounded-control text-subtle"
          >
            <Icon icon={isExpanded ? ChevronDown : ChevronRight} size={15} />
          </button>
        </td>
        <td className="pr-3">
          <div className="flex items-center gap-2.5">
            <Avatar initials={personInitials(name)} size={28} />
            <span className="truncate font-semibold text-primary">{name}</span>
          </div>
        </td>
        {COUNT_COLUMNS.map(({ counter, tone }) => (
          <td key={counter} className="text-center">
            <CountPill value={counts[counter]} tone={tone} />
          </td>
        ))}
        <td className="pl-2">
          <ProgressBar percent={percentDone(counts)} />
        </td>
      </tr>
      {isExpanded && (
        <tr>
          <td colSpan={COUNT_COLUMNS.length + 3} className="border-faintest border-b bg-tint px-3 pt-1 pb-3">
            <PlannedTasks name={name} entries={entries} onRemove={onRemove} />
          </td>
        </tr>
      )}
    </>
  );
}

const CountPill = ({ value, tone }: { value: number; tone: PillTone }) => (
  <span
    className={cn(
      "inline-block min-w-7 rounded-full px-2 text-center font-medium font-mono text-small leading-5",
      TONE_CLASSES[tone],
    )}
  >
    {formatNumber(value)}
  </span>
);

const ProgressBar = ({ percent }: { percent: number }) => (
  <span className="flex items-center gap-2">
    <span className="h-1.5 w-22.5 overflow-hidden rounded-full bg-search">
      <span className="block h-full bg-success" style={{ width: `${Math.min(percent, 100)}%` }} />
    </span>
    <span className="font-mono text-small">{percent}%</span>
  </span>
);

type PlannedTask = SprintPlannerEntry & { order: number };

const TASK_COLUMNS: TableColumn<PlannedTask>[] = [
  codeColumn("Order", ({ order }) => String(order), { width: 58 }),
  codeColumn("Task ID", ({ taskId }) => shortTaskCode(taskId), { width: 96 }),
  nameColumn("Task Name", ({ taskName }) => taskName, { width: 190, pinned: false }),
  textColumn("Client", ({ businessName }) => businessName, { width: 150 }),
  textColumn("Service", ({ serviceName }) => serviceName, { width: 120 }),
  badgeColumn(
    "Status",
    ({ status }) => status,
    ({ status }) => LIST_STATUS_TONES[status as TaskStatus] ?? "neutral",
    { width: 156 },
  ),
  textColumn("Sub Status", () => "", { width: 80, grows: false }),
  textColumn("Priority", () => "", { width: 66, grows: false }),
  dateColumn("Start Date", ({ taskStartDate }) => taskStartDate, { width: 100 }),
  dateColumn("End Date", ({ taskEndDate }) => taskEndDate, { width: 100 }),
];

interface PlannedTasksProps extends Pick<TeamScorecardBoardProps, "onRemove"> {
  name: string;
  entries: readonly SprintPlannerEntry[];
}

function PlannedTasks({ name, entries, onRemove }: PlannedTasksProps) {
  return (
    <div className="overflow-hidden rounded-card border border-faint bg-card">
      <UnpagedTable
        label={`Tasks of ${name}`}
        columns={[
          ...TASK_COLUMNS,
          {
            header: "Action",
            width: 62,
            cell: ({ id }) => (
              <RemoveFromPlannerButton
                variant="ghost"
                size="icon-sm"
                title="Remove from planner"
                aria-label="Remove from planner"
                onRemove={() => onRemove(id)}
              >
                <Icon icon={Trash2} size={14} color="danger" />
              </RemoveFromPlannerButton>
            ),
          },
        ]}
        rows={entries.map((entry, index) => ({ ...entry, order: index + 1 }))}
      />
    </div>
  );
}
