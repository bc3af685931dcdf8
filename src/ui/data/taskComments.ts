import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

const list = async (taskId: string) => (await callApi("taskComments.list", { taskId })).items;

export const useTaskComments = (taskId: string) => useById(["taskComments"], list, taskId);

export const useCreateTaskComment = (taskId: string) =>
  useChange("taskComments.create", (send, body: string) => send({ taskId, body }));
export const useSetTaskCommentPinned = () => useChange("taskComments.setPinned");
