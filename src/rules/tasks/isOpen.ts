import type { Task } from "@/contract/tasks";

/** Whether anything is left to do for a task. */
export const isOpen = ({ status }: Pick<Task, "status">): boolean =>
  status !== "Completed" && status !== "Cancelled";
