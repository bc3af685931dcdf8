import type { Task } from "@/contract/tasks";

const isAssignedTo = ({ assigneeIds, assigneeId }: Task, memberId: string) =>
  assigneeIds?.includes(memberId) || assigneeId === memberId;

/** The tasks assigned to a staff member, followed by all other tasks of their clients, client by client. */
export function tasksOfMember(
  memberId: string,
  clientIds: readonly string[],
  tasks: readonly Task[],
): Task[] {
  const byClient = new Map([...new Set(clientIds)].map((id) => [id, [] as Task[]]));
  const assigned: Task[] = [];
  for (const task of tasks)
    (isAssignedTo(task, memberId) ? assigned : byClient.get(task.clientId))?.push(task);
  return [...assigned, ...[...byClient.values()].flat()];
}

/** The tasks whose name, client or service contains the search text. */
export function searchTasks(tasks: readonly Task[], search: string): readonly Task[] {
  const searchText = search.trim().toLowerCase();
  if (!searchText) return tasks;
  return tasks.filter(({ name, businessName = "", serviceName = "" }) =>
    `${name} ${businessName} ${serviceName}`.toLowerCase().includes(searchText),
  );
}
