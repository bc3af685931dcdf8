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
import { createTableReport, type Report, type ReportData } from "@/ui/modules/reports/createTableReport";
import {
  reportBadgeColumn,
  reportDateColumn,
  reportNameColumn,
  reportNumberColumn,
  reportTextColumn,
} from "@/ui/modules/reports/reportColumns";
import { openTask } from "@/ui/modules/tasks/openTask";
import { LIST_STATUS_TONES } from "@/ui/modules/tasks/TaskStatusBadge";
import type { ViewDescriptor } from "@/ui/navigation/views";

const NO_TASKS: Task[] = [];

/** Creates the hook for a report's rows. The figures above them count all tasks. */
const createUseTaskRows =
  <Row>(toRows: (tasks: Task[], today: string) => Row[]) =>
  (): ReportData<Row> => {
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

const formatAssignees = (task: Task, separator: string) =>
  getTaskPeople(task, "Assignee")
    .map((person) => person.name)
    .join(separator);

const createTaskListReport = (title: string) =>
  createTableReport<Task>({
    title,
    useRows: createUseTaskRows((tasks) => tasks),
    columns: [
      { ...reportTextColumn<Task>("Client", ({ businessName }) => businessName), width: 210 },
      { ...reportNameColumn<Task>("Task", (task) => task.name), pinned: false },
      reportTextColumn<Task>("Service", ({ serviceName }) => serviceName),
      {
        ...reportTextColumn<Task>("Assignee", (task) => formatAssignees(task, ", ") || "Unassigned"),
        getExportValue: (task) => formatAssignees(task, "; "),
      },
      {
        ...reportBadgeColumn<Task>(
          "Status",
          ({ status }) => status,
          ({ status }) => LIST_STATUS_TONES[status],
        ),
        width: 170,
      },
      reportBadgeColumn<Task>(
        "Billing",
        ({ billingStatus }) => billingStatus,
        ({ billingStatus }) => (billingStatus === "Billed" ? "success" : "neutral"),
      ),
      reportDateColumn<Task>("Target Date", ({ targetDate }) => targetDate),
    ],
    emptyText: { title: "No tasks", description: "No tasks match this view." },
    onRowClick: openTask,
  });

const createTaskGroupReport = (title: string, groupBy: TaskReportGroup, header: string) =>
  createTableReport<TaskGroupCounts>({
    title,
    useRows: createUseTaskRows((tasks, today) => countTasksByGroup(tasks, groupBy, today)),
    columns: [
      reportNameColumn<TaskGroupCounts>(header, (group) => group.name),
      reportNumberColumn<TaskGroupCounts>("Total Tasks", ({ total }) => total),
      reportNumberColumn<TaskGroupCounts>("Open", ({ open }) => open),
      reportNumberColumn<TaskGroupCounts>("Completed", ({ completed }) => completed),
      {
        ...badgeColumn<TaskGroupCounts>(
          "Overdue",
          ({ overdue }) => (overdue > 0 ? String(overdue) : null),
          () => "danger",
        ),
        getExportValue: ({ overdue }) => overdue,
      },
    ],
    emptyText: { title: "No data", description: "No tasks to group." },
  });

export type TaskReportId = Extract<ViewDescriptor, { kind: "tasksReport" }>["groupBy"];

export const TASK_REPORTS: Record<TaskReportId, Report> = {
  client: createTaskGroupReport("Tasks By Client", "client", "Client"),
  user: createTaskGroupReport("Tasks By User", "user", "Team Member"),
  service: createTaskGroupReport("Tasks By Service", "service", "Service"),
  billing: createTaskListReport("Task Billing"),
  none: createTaskListReport("Task Report"),
};
