import type { Task } from "@/contract/tasks";
import { isOpen, isOverdue } from "@/rules/tasks/isOpen";
import { getTaskPeople } from "@/rules/tasks/taskPeople";

/** How far tasks are. */
export const countTasks = (tasks: readonly Task[], today: string) => ({
  total: tasks.length,
  open: tasks.filter(isOpen).length,
  completed: tasks.filter(({ status }) => status === "Completed").length,
  overdue: tasks.filter((task) => isOverdue(task, today)).length,
});

interface Named {
  id: string;
  name: string;
}
const NOBODY = [{ id: "", name: "Unassigned" }];

/** Whose a task is: the client's, the service's, or that of each who works on it. */
const GROUPS_OF = {
  client: ({ clientId, businessName }: Task): Named[] => [{ id: clientId, name: businessName || "—" }],
  service: ({ serviceId, serviceName }: Task): Named[] => [
    { id: serviceId ?? "", name: serviceName || "No Service" },
  ],
  user: (task: Task): Named[] => {
    const people = getTaskPeople(task, "Assignee");
    return people.length > 0 ? people : NOBODY;
  },
};
export type TaskReportGroup = keyof typeof GROUPS_OF;

/** How far each one's tasks are, whoever has most of them first. */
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
