import { ListChecks } from "lucide-react";
import type { TaskStatus } from "@/contract/constants/tasks";
import type { Task } from "@/contract/tasks";
import { assigneeNamesOf, reviewerNamesOf, shortTaskId } from "@/rules/tasks/taskRow";
import { useClientTasks } from "@/ui/data/tasks";
import type { BadgeVariant } from "@/ui/kit/Badge";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SectionCard } from "@/ui/kit/SectionCard";
import { badgeColumn, codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { useToday } from "@/ui/kit/useToday";
import { MonthSwitcher } from "@/ui/modules/tasks/MonthSwitcher";
import { openTask } from "@/ui/modules/tasks/openTask";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { QueryState } from "@/ui/records/QueryState";

const STATUS_TONE: Record<TaskStatus, BadgeVariant> = {
  Completed: "success",
  Pending: "warning",
  "In Progress": "info",
  "Sent for Review": "info",
  "Return for Correction": "warning",
  "On Hold": "neutral",
  Cancelled: "danger",
};

const getDueDate = ({ targetDate, startDate }: Task) => targetDate || startDate;

const COLUMNS: TableColumn<Task>[] = [
  codeColumn("ID", ({ id }) => shortTaskId(id), { width: 104, pinned: true }),
  nameColumn("Task Name", ({ name }) => name, { width: 200 }),
  textColumn("Service", ({ serviceName }) => serviceName, { width: 130 }),
  badgeColumn(
    "Type",
    ({ periodKey }) => (periodKey ? `Recurring · ${periodKey}` : "One-Time"),
    ({ periodKey }) => (periodKey ? "purple" : "neutral"),
    { width: 160 },
  ),
  textColumn("Assignee", (task) => assigneeNamesOf(task).join(", "), {
    width: 120,
  }),
  textColumn("Reviewer", (task) => reviewerNamesOf(task).join(", "), {
    width: 120,
  }),
  dateColumn("Due Date", getDueDate),
  badgeColumn(
    "Status",
    ({ status }) => status,
    ({ status }) => STATUS_TONE[status],
    { width: 164 },
  ),
];

/** The client's tasks that are due in the selected month. If `month` is null, all tasks are shown. */
export function TasksTab({ clientId }: { clientId: string }) {
  const query = useClientTasks(clientId);
  const [month, setMonth] = useStateWithDefault<string | null>(useToday().slice(0, 7), "tasks.month");
  const tasks = (query.data ?? []).filter((task) => getDueDate(task).startsWith(month ?? ""));

  return (
    <SectionCard
      icon={ListChecks}
      hue="blue"
      title="Task List"
      count={query.data && tasks.length}
      actions={<MonthSwitcher month={month} onChange={setMonth} />}
    >
      {tasks.length > 0 ? (
        <DataTable filterKey={month} columns={COLUMNS} data={tasks} onRowClick={openTask} />
      ) : (
        <QueryState query={query} noun="tasks">
          {query.data?.length ? (
            <EmptyState
              icon={ListChecks}
              title="No tasks due this month"
              description="Switch month or choose All months to see other tasks."
            />
          ) : (
            <EmptyState
              icon={ListChecks}
              title="No tasks yet"
              description="Create one from the Recurring tab (Trigger) or with Add Task."
            />
          )}
        </QueryState>
      )}
    </SectionCard>
  );
}
