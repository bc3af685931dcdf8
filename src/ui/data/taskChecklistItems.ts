import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";

const list = async (taskId: string) => (await callApi("taskChecklistItems.list", { taskId })).items;

export const useTaskChecklistItems = (taskId: string) => useById(["taskChecklistItems"], list, taskId);

export const useCreateTaskChecklistItem = (taskId: string) =>
  useChange("taskChecklistItems.create", (send, title: string) => send({ taskId, title }));
export const useUpdateTaskChecklistItem = () => useChange("taskChecklistItems.update");
export const useMarkAllTaskChecklistItems = (taskId: string) =>
  useChange("taskChecklistItems.markAll", (send, completed: boolean) => send({ taskId, completed }));
export const useRemoveTaskChecklistItem = () => useChange("taskChecklistItems.delete", byId);
