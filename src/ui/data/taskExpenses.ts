import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

const list = (taskId: string) => callApi("taskExpenses.list", { taskId });

/** With what the task may cost, and what it has cost so far. */
export const useTaskExpenses = (taskId: string) => useById(["taskExpenses"], list, taskId);

export const useCreateTaskExpense = (taskId: string) =>
  useChange("taskExpenses.create", (send, expense: Omit<PageInput<"taskExpenses.create">, "taskId">) =>
    send({ taskId, ...expense }),
  );
export const useUpdateTaskExpense = () => useChange("taskExpenses.update");
