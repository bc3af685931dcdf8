import type { TaskFeedbackRole } from "@/contract/constants/taskFeedback";
import type { Task } from "@/contract/tasks";

export interface Person {
  id: string;
  name: string;
}

function createPeople(ids?: string[], names?: string[], id?: string, name?: string): Person[] {
  if (ids && names) return ids.map((each, index) => ({ id: each, name: names[index] || "—" }));
  return id && name ? [{ id, name }] : [];
}

/** The assignees or reviewers of a task. The first one is the main contact. */
export const getTaskPeople = (task: Task, role: TaskFeedbackRole): Person[] =>
  role === "Assignee"
    ? createPeople(task.assigneeIds, task.assigneeNames, task.assigneeId, task.assigneeName)
    : createPeople(task.reviewerIds, task.reviewerNames, task.reviewerId, task.reviewerName);

/** Merges the ids that the user has selected with changes that another user has saved since. */
export const mergeIdChanges = (
  selectedIds: readonly string[],
  idsBefore: readonly string[],
  storedIds: readonly string[],
): string[] => [
  ...selectedIds.filter((id) => storedIds.includes(id) || !idsBefore.includes(id)),
  ...storedIds.filter((id) => !idsBefore.includes(id) && !selectedIds.includes(id)),
];
