import type { Task } from "@/contract/tasks";
import { isOpen, isOverdue } from "@/rules/tasks/isOpen";
import { getTaskPeople } from "@/rules/tasks/taskPeople";

export const countTasks = (tasks: readonly Task[], today: string) => ({
  total: tasks.length,
  open: tasks.filter(isOpen).length,
  completed: tasks.filter(({ status }) => status === "Completed").length,
  overdue: tasks.filter((task) => isOverdue(task, today)).length,
});

interface Group {
  id: string;
  name: string;
}
const UNASSIGNED = [{ id: "", name: "Unassigned" }];

/** The groups that a task counts for. By user, it counts for each of its assignees. */
const GROUPS_OF = {
  client: ({ clientId, businessName }: Task): Group[] => [{ id: clientId, name: businessName || "—" }],
  service: ({ serviceId, serviceName }: Task): Group[] => [
    { id: serviceId ?? "", name: serviceName || "No Service" },
  ],
  user: (task: Task): Group[] => {
    const people = getTaskPeople(task, "Assignee");
    return people.length > 0 ? people : UNASSIGNED;
  },
};
export type TaskReportGroup = keyof typeof GROUPS_OF;

/** The number of tasks in each group. The group with the most tasks is first. */
export function countTasksByGroup(tasks: readonly Task[], groupBy: TaskReportGroup, today: string) {
  const groups = new Map<string, { name: string; tasks: Task[] }>();
  for (const task of tasks) {
    for (const { id, name } of GROUPS_OF[groupBy](task)) {
      const group = groups.get(id);
      if (group) group.tasks.push(task);
      else groups.set(id, { name, tasks: [task] });
    }
  }
  return [...groups]
    .map(([id, { name, tasks }]) => ({ id, name, ...countTasks(tasks, today) }))
    .sort((one, other) => other.total - one.total);
}

export type TaskGroupCounts = ReturnType<typeof countTasksByGroup>[number];
