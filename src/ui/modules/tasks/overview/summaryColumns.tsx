import type { ReactNode } from "react";
import { TASK_GROUPS, type TaskGroupBy, type TaskGroupStats } from "@/rules/tasks/taskGroups";
import { Avatar } from "@/ui/kit/Avatar";
import { formatNumber } from "@/ui/kit/numbers";
import { codeColumn, nameColumn, numberColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { personInitials } from "@/ui/kit/text";

const percentDone = ({ completed, total }: TaskGroupStats) => (total > 0 ? (completed / total) * 100 : 0);

function percentDoneClass(stats: TaskGroupStats): string {
  const percent = percentDone(stats);
  if (percent >= 75) return "text-success";
  return percent >= 40 ? "text-warning" : "text-danger";
}

/** `grandTotal` counts each task once, even if it has several assignees. The search doesn't change it. */
export function summaryColumns(
  groupBy: TaskGroupBy,
  /** Undefined while the tasks load. */
  rowCount: number | undefined,
  grandTotal: TaskGroupStats,
): TableColumn<TaskGroupStats & { id: string }>[] {
  const { label } = TASK_GROUPS.find(({ id }) => id === groupBy)!;
  const createCountColumn = (
    header: string,
    width: number,
    getCount: (stats: TaskGroupStats) => number,
    tone?: string,
  ): TableColumn<TaskGroupStats> => {
    // Shows a dash instead of 0, so that the other numbers stand out.
    const { cell, ...column } = numberColumn<TaskGroupStats>(header, (stats) => getCount(stats) || null, {
      width,
    });
    const renderCount = (stats: TaskGroupStats): ReactNode => <span className={tone}>{cell(stats)}</span>;
    return {
      ...column,
      cell: renderCount,
      total: () => renderCount(grandTotal),
      longestText: () => formatNumber(getCount(grandTotal)),
    };
  };
  const totalColumn = numberColumn<TaskGroupStats>("Total", (stats) => stats.total, { width: 72 });
  const percentColumn = codeColumn<TaskGroupStats>("Done %", (stats) => `${percentDone(stats).toFixed(1)}%`, {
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
    createCountColumn("Pending", 84, ({ pending }) => pending),
    createCountColumn("In Progress", 100, ({ inProgress }) => inProgress),
    createCountColumn("Sent for Review", 122, ({ sentForReview }) => sentForReview),
    createCountColumn("Request Changes", 128, ({ requestChanges }) => requestChanges),
    createCountColumn(
      "WIP Sub Total",
      114,
      ({ pending, inProgress, sentForReview }) => pending + inProgress + sentForReview,
      "font-semibold text-primary",
    ),
    {
      ...createCountColumn("Overdue", 86, ({ overdue }) => overdue, "text-danger"),
      headerClass: "text-danger!",
    },
    createCountColumn("Due Today", 94, ({ dueToday }) => dueToday),
    createCountColumn("Completed", 98, ({ completed }) => completed, "text-success"),
    createCountColumn("Ready to Bill", 106, ({ readyToBill }) => readyToBill, "text-success"),
    createCountColumn("On Hold", 84, ({ onHold }) => onHold),
    {
      ...totalColumn,
      total: () => totalColumn.cell(grandTotal),
      longestText: () => formatNumber(grandTotal.total),
    },
    {
      ...percentColumn,
      cell: (stats) => <span className={percentDoneClass(stats)}>{percentColumn.cell(stats)}</span>,
      total: () => (grandTotal.total > 0 ? percentColumn.cell(grandTotal) : "—"),
    },
  ];
}
