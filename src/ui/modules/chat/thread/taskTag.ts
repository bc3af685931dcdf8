import type { ChatTaskTag } from "@/contract/chat";
import { isOverdue } from "@/rules/tasks/isOpen";

export function headline(task: ChatTaskTag, today: string): string {
  if (task.status === "Completed") return "🚀 Task completed — awesome work!";
  return isOverdue(task, today) ? "⚠️ Task overdue" : "📋 Task pending";
}

/** "#TSK8F84B1". Task lists show one character less. */
export const displayId = ({ id }: ChatTaskTag): string =>
  `#TSK${id.replaceAll("-", "").slice(0, 6).toUpperCase()}`;
