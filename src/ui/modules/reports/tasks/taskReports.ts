import { CircleCheck, CircleDashed, ListChecks, TriangleAlert } from "lucide-react";
import { useMemo } from "react";
import type { Task } from "@/contract/tasks";
import {
  countTasks,
  countTasksByGroup,
  type TaskGroupCounts,
  type TaskReportGroup,
} from "@/rules/reports/taskReport";
import { getTaskPeople } from "@/rules/tasks/taskPeople";
import { useTasks } from "@/ui/data/tasks";
import type { StatCardItem } from "@/ui/kit/StatCardStrip";
import { badgeColumn } from "@/ui/kit/tables/columns";
import { useToday } from "@/ui/kit/useToday";
import { type Loaded, type Report, reportOf } from "@/ui/modules/reports/report";
import { badge, count, date, name, words } from "@/ui/modules/reports/reportColumns";
import { openTask } from "@/ui/modules/tasks/openTask";
import { LIST_STATUS_TONES } from "@/ui/modules/tasks/TaskStatusBadge";
import type { ViewDescriptor } from "@/ui/navigation/views";

const NO_TASKS: Task[] = [];

/** All tasks, counted, with the rows that a report makes of them. */
const tasksAs =
  <Row>(toRows: (tasks: Task[], today: string) => Row[]) =>
  (): Loaded<Row> => {
    const query = useTasks();
    const today = useToday();
    const { data = NO_TASKS } = query;
    const rows = useMemo(() => toRows(data, today), [data, today]);
    const figures = useMemo((): StatCardItem[] => {
      const { total, open, completed, overdue } = countTasks(data, today);
      return [
        { label: "Total Tasks", value: total, icon: ListChecks },
        { label: "Open", value: open, icon: CircleDashed, tone: "neutral" },
        { label: "Completed", value: completed, icon: CircleCheck, tone: "success" },
        { label: "Overdue", value: overdue, icon: TriangleAlert, tone: "danger" },
      ];
    }, [data, today]);
    return { rows, query, figures };
  };

const assignees = (task: Task, between: string) =>
  getTaskPeople(task, "Assignee")
    .map((person) => person.name)
    .join(between);

const listing = (title: string) =>
  reportOf<Task>({
    title,
    useRows: tasksAs((tasks) => tasks),
    columns: [
      { ...words<Task>("Client", ({ businessName }) => businessName), width: 210 },
      { ...name<Task>("Task", (task) => task.name), pinned: false },
      words<Task>("Service", ({ serviceName }) => serviceName),
      {
        ...words<Task>("Assignee", (task) => assignees(task, ", ") || "Unassigned"),
        exported: (task) => assignees(task, "; "),
      },
      {
        ...badge<Task>(
          "Status",
          ({ status }) => status,
          ({ status }) => LIST_STATUS_TONES[status],
        ),
        width: 170,
      },
      badge<Task>(
        "Billing",
        ({ billingStatus }) => billingStatus,
        ({ billingStatus }) => (billingStatus === "Billed" ? "success" : "neutral"),
      ),
      date<Task>("Target Date", ({ targetDate }) => targetDate),
    ],
    empty: { title: "No tasks", description: "No tasks match this view." },
    onRowClick: openTask,
  });

const grouped = (title: string, groupBy: TaskReportGroup, header: string) =>
  reportOf<TaskGroupCounts>({
    title,
    useRows: tasksAs((tasks, today) => countTasksByGroup(tasks, groupBy, today)),
    columns: [
      name<TaskGroupCounts>(header, (group) => group.name),
      count<TaskGroupCounts>("Total Tasks", ({ total }) => total),
      count<TaskGroupCounts>("Open", ({ open }) => open),
      count<TaskGroupCounts>("Completed", ({ completed }) => completed),
      {
        ...badgeColumn<TaskGroupCounts>(
          "Overdue",
          ({ overdue }) => (overdue > 0 ? String(overdue) : null),
          () => "danger",
        ),
        exported: ({ overdue }) => overdue,
      },
    ],
    empty: { title: "No data", description: "No tasks to group." },
  });

export type TaskReportId = Extract<ViewDescriptor, { kind: "tasksReport" }>["groupBy"];

export const TASK_REPORTS: Record<TaskReportId, Report> = {
  client: grouped("Tasks By Client", "client", "Client"),
  user: grouped("Tasks By User", "user", "Team Member"),
  service: grouped("Tasks By Service", "service", "Service"),
  billing: listing("Task Billing"),
  none: listing("Task Report"),
};
