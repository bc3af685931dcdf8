import { callApi } from "./api/callApi";
import { useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const listTaskComments = async (taskId: string) => (await callApi("taskComments.list", { taskId })).items;

export const useTaskComments = (taskId: string) => useQueryById(["taskComments"], listTaskComments, taskId);

export const useCreateTaskComment = (taskId: string) =>
  useApiMutation("taskComments.create", (send, body: string) => send({ taskId, body }));
export const useSetTaskCommentPinned = () => useApiMutation("taskComments.setPinned");
