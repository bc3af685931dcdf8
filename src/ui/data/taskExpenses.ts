import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const listTaskExpenses = (taskId: string) => callApi("taskExpenses.list", { taskId });

/** The expenses of a task, with its budget and their total. */
export const useTaskExpenses = (taskId: string) => useQueryById(["taskExpenses"], listTaskExpenses, taskId);

export const useCreateTaskExpense = (taskId: string) =>
  useApiMutation(
    "taskExpenses.create",
    (send, expense: Omit<RendererInput<"taskExpenses.create">, "taskId">) => send({ taskId, ...expense }),
  );
export const useUpdateTaskExpense = () => useApiMutation("taskExpenses.update");
