import type { ReactNode } from "react";
import { TASK_GROUPS, type TaskGroupBy, type TaskGroupStats } from "@/rules/tasks/taskGroups";
import { Avatar } from "@/ui/kit/Avatar";
import { formatNumber } from "@/ui/kit/numbers";
import { codeColumn, nameColumn, numberColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { personInitials } from "@/ui/kit/text";

const percentDone = ({ completed, total }: TaskGroupStats) => (total > 0 ? (completed / total) * 100 : 0);

function toneOfShare(stats: TaskGroupStats): string {
  const percent = percentDone(stats);
  if (percent >= 75) return "text-success";
  return percent >= 40 ? "text-warning" : "text-danger";
}

/** The grand total counts each task once, whatever is searched for and however many people work on it. */
export function summaryColumns(
  groupBy: TaskGroupBy,
  /** None while it isn't known. */
  rowCount: number | undefined,
  grandTotal: TaskGroupStats,
): TableColumn<TaskGroupStats & { id: string }>[] {
  const { label } = TASK_GROUPS.find(({ id }) => id === groupBy)!;
  const count = (
    header: string,
    width: number,
    of: (stats: TaskGroupStats) => number,
    tone?: string,
  ): TableColumn<TaskGroupStats> => {
    // A dash is easier to pass over than a zero.
    const { cell, ...column } = numberColumn<TaskGroupStats>(header, (stats) => of(stats) || null, { width });
    const toned = (stats: TaskGroupStats): ReactNode => <span className={tone}>{cell(stats)}</span>;
    return {
      ...column,
      cell: toned,
      total: () => toned(grandTotal),
      longestText: () => formatNumber(of(grandTotal)),
    };
  };
  const total = numberColumn<TaskGroupStats>("Total", (stats) => stats.total, { width: 72 });
  const done = codeColumn<TaskGroupStats>("Done %", (stats) => `${percentDone(stats).toFixed(1)}%`, {
    width: 84,
    numeric: true,
  });

  return [
    nameColumn(
      rowCount === undefined ? label : `${label} (${rowCount})`,
      ({ group }) => (
        <span className="flex items-center gap-2.5">
          {groupBy === "assignee" && <Avatar size={26} initials={personInitials(group)} />}
          <span className="truncate font-medium text-brand group-hover/row:underline">{group}</span>
        </span>
      ),
      {
        width: 210,
        total: () => (
          <button type="button" className="text-brand hover:underline">
            Grand Total
          </button>
        ),
      },
    ),
    count("Pending", 84, ({ pending }) => pending),
    count("In Progress", 100, ({ inProgress }) => inProgress),
    count("Sent for Review", 122, ({ sentForReview }) => sentForReview),
    count("Request Changes", 128, ({ requestChanges }) => requestChanges),
    count(
      "WIP Sub Total",
      114,
      ({ pending, inProgress, sentForReview }) => pending + inProgress + sentForReview,
      "font-semibold text-primary",
    ),
    { ...count("Overdue", 86, ({ overdue }) => overdue, "text-danger"), headerClass: "text-danger!" },
    count("Due Today", 94, ({ dueToday }) => dueToday),
    count("Completed", 98, ({ completed }) => completed, "text-success"),
    count("Ready to Bill", 106, ({ readyToBill }) => readyToBill, "text-success"),
    count("On Hold", 84, ({ onHold }) => onHold),
    { ...total, total: () => total.cell(grandTotal), longestText: () => formatNumber(grandTotal.total) },
    {
      ...done,
      cell: (stats) => <span className={toneOfShare(stats)}>{done.cell(stats)}</span>,
      total: () => (grandTotal.total > 0 ? done.cell(grandTotal) : "—"),
    },
  ];
}
