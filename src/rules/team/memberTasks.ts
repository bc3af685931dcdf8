import type { Task } from "@/contract/tasks";

const isFor = ({ assigneeIds, assigneeId }: Task, memberId: string) =>
  assigneeIds?.includes(memberId) || assigneeId === memberId;

/** What a member works on: first the tasks given to him, then the others of his clients, client by client. */
export function tasksOfMember(
  memberId: string,
  clientIds: readonly string[],
  tasks: readonly Task[],
): Task[] {
  const byClient = new Map([...new Set(clientIds)].map((id) => [id, [] as Task[]]));
  const own: Task[] = [];
  for (const task of tasks) (isFor(task, memberId) ? own : byClient.get(task.clientId))?.push(task);
  return [...own, ...[...byClient.values()].flat()];
}

/** Those with the text in their name, client or service. */
export function searchTasks(tasks: readonly Task[], search: string): readonly Task[] {
  const wanted = search.trim().toLowerCase();
  if (!wanted) return tasks;
  return tasks.filter(({ name, businessName = "", serviceName = "" }) =>
    `${name} ${businessName} ${serviceName}`.toLowerCase().includes(wanted),
  );
}
