import { taskStatuses } from "@/contract/constants/tasks";

/** Whether anything is left to do for a task. */
export const isOpen = ({ status }: { status: string }): boolean =>
  status !== "Completed" && status !== "Cancelled";

/** What a task reads of which something is left to do. Of all that a firm ever had, these are few. */
export const OPEN_TASK_STATUSES = new Set(taskStatuses.filter((status) => isOpen({ status })));

/** Whether its day has passed and there is still something to do. On that day itself it isn't late yet. */
export const isOverdue = (task: { status: string; targetDate?: string | null }, today: string): boolean =>
  isOpen(task) && !!task.targetDate && task.targetDate < today;
