import type { TaskFeedbackRole } from "@/contract/constants/taskFeedback";
import type { Task } from "@/contract/tasks";

export interface Person {
  id: string;
  name: string;
}

function listed(ids?: string[], names?: string[], id?: string, name?: string): Person[] {
  if (ids && names) return ids.map((each, index) => ({ id: each, name: names[index] || "—" }));
  return id && name ? [{ id, name }] : [];
}

/** Who works on a task or reviews it, the first one being the one to ask. */
export const getTaskPeople = (task: Task, role: TaskFeedbackRole): Person[] =>
  role === "Assignee"
    ? listed(task.assigneeIds, task.assigneeNames, task.assigneeId, task.assigneeName)
    : listed(task.reviewerIds, task.reviewerNames, task.reviewerId, task.reviewerName);

/** What the user has chosen, with whom somebody else has added or taken off since. */
export const mergeIdChanges = (
  chosen: readonly string[],
  before: readonly string[],
  now: readonly string[],
): string[] => [
  ...chosen.filter((id) => now.includes(id) || !before.includes(id)),
  ...now.filter((id) => !before.includes(id) && !chosen.includes(id)),
];
