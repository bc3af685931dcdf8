import { taskStatuses } from "@/contract/constants/tasks";

export const isOpen = ({ status }: { status: string }): boolean =>
  status !== "Completed" && status !== "Cancelled";

/** For queries of open tasks. Reading all tasks would be slow, because most are completed. */
export const OPEN_TASK_STATUSES = new Set(taskStatuses.filter((status) => isOpen({ status })));

/** A task is overdue from the day after its due date. */
export const isOverdue = (task: { status: string; targetDate?: string | null }, today: string): boolean =>
  isOpen(task) && !!task.targetDate && task.targetDate < today;
