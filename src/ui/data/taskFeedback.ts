import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

const list = async (taskId: string) => (await callApi("taskFeedback.list", { taskId })).items;

export const useTaskFeedback = (taskId: string) => useById(["taskFeedback"], list, taskId);

/** Changes what the same person has in the same role. */
export const useUpsertTaskFeedback = (taskId: string) =>
  useChange("taskFeedback.upsert", (send, feedback: Omit<PageInput<"taskFeedback.upsert">, "taskId">) =>
    send({ taskId, ...feedback }),
  );
