import type { Task } from "@/contract/tasks";
import { useShellStore } from "@/ui/navigation/shellStore";

/** Opens a task's page. */
export const openTask = ({ id, name }: Pick<Task, "id" | "name">) =>
  useShellStore.getState().openView({ kind: "taskDetail", taskId: id }, name);
