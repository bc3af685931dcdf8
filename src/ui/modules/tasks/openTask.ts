import type { Task } from "@/contract/tasks";
import { useShellStore } from "@/ui/navigation/shellStore";

export const openTask = ({ id, name }: Pick<Task, "id" | "name">) =>
  useShellStore.getState().openView({ kind: "taskDetail", taskId: id }, name);
