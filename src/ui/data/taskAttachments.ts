import type { PickedFile } from "@/bridge/channels";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const listTaskAttachments = async (taskId: string) =>
  (await callApi("taskAttachments.list", { taskId })).items;

/** The files of a task, without the receipts of its expenses. */
export const useTaskAttachments = (taskId?: string) =>
  useQueryById(["taskAttachments"], listTaskAttachments, taskId);

export const readTaskAttachment = (id: string) => callApi("taskAttachments.get", { id });

export const useUploadTaskAttachment = (taskId: string) =>
  useApiMutation("taskAttachments.upload", (send, file: PickedFile) => send({ taskId, ...file }));
export const useRemoveTaskAttachment = () => useApiMutation("taskAttachments.delete", sendId);
