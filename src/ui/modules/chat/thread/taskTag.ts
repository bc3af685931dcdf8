import type { ChatTaskTag } from "@/contract/chat";

/** Whether its day has passed and there is still something to do. On that day itself it isn't late yet. */
export const isOverdue = ({ status, targetDate }: ChatTaskTag, today: string): boolean =>
  status !== "Completed" && status !== "Cancelled" && !!targetDate && targetDate < today;

export function headline(task: ChatTaskTag, today: string): string {
  if (task.status === "Completed") return "🚀 Task completed — awesome work!";
  return isOverdue(task, today) ? "⚠️ Task overdue" : "📋 Task pending";
}

/** "#TSK8F84B1". Here it has a character more than where tasks are listed. */
export const displayId = ({ id }: ChatTaskTag): string =>
  `#TSK${id.replaceAll("-", "").slice(0, 6).toUpperCase()}`;
