import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const listTaskFeedback = async (taskId: string) => (await callApi("taskFeedback.list", { taskId })).items;

export const useTaskFeedback = (taskId: string) => useQueryById(["taskFeedback"], listTaskFeedback, taskId);

/** Adds feedback, or changes the feedback that the staff member already has in this role. */
export const useUpsertTaskFeedback = (taskId: string) =>
  useApiMutation(
    "taskFeedback.upsert",
    (send, feedback: Omit<RendererInput<"taskFeedback.upsert">, "taskId">) => send({ taskId, ...feedback }),
  );
