import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const listTaskChecklistItems = async (taskId: string) =>
  (await callApi("taskChecklistItems.list", { taskId })).items;

export const useTaskChecklistItems = (taskId: string) =>
  useQueryById(["taskChecklistItems"], listTaskChecklistItems, taskId);

export const useCreateTaskChecklistItem = (taskId: string) =>
  useApiMutation("taskChecklistItems.create", (send, title: string) => send({ taskId, title }));
export const useUpdateTaskChecklistItem = () => useApiMutation("taskChecklistItems.update");
export const useMarkAllTaskChecklistItems = (taskId: string) =>
  useApiMutation("taskChecklistItems.markAll", (send, completed: boolean) => send({ taskId, completed }));
export const useRemoveTaskChecklistItem = () => useApiMutation("taskChecklistItems.delete", sendId);
