import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

const RESOURCE = "task-checklist-items";
const list = async (taskId: string) => (await callApi("taskChecklistItems.list", { taskId })).items;

export const useTaskChecklistItems = (taskId: string) => useById(["taskChecklistItems"], list, taskId);

export const useCreateTaskChecklistItem = (taskId: string) =>
  useChange((title: string) => callApi("taskChecklistItems.create", { taskId, title }), RESOURCE);
export const useUpdateTaskChecklistItem = () =>
  useChange(
    (changes: PageInput<"taskChecklistItems.update">) => callApi("taskChecklistItems.update", changes),
    RESOURCE,
  );
export const useMarkAllTaskChecklistItems = (taskId: string) =>
  useChange((completed: boolean) => callApi("taskChecklistItems.markAll", { taskId, completed }), RESOURCE);
export const useRemoveTaskChecklistItem = () =>
  useChange((id: string) => callApi("taskChecklistItems.delete", { id }), RESOURCE);
