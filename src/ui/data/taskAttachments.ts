import type { PickedFile } from "@/bridge/channels";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";

const list = async (taskId: string) => (await callApi("taskAttachments.list", { taskId })).items;

/** The task's own files, without the receipts of its expenses. */
export const useTaskAttachments = (taskId?: string) => useById(["taskAttachments"], list, taskId);

export const readTaskAttachment = (id: string) => callApi("taskAttachments.get", { id });

export const useUploadTaskAttachment = (taskId: string) =>
  useChange("taskAttachments.upload", (send, file: PickedFile) => send({ taskId, ...file }));
export const useRemoveTaskAttachment = () => useChange("taskAttachments.delete", byId);
