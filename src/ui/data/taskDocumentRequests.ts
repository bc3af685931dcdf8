import { useMutation } from "@tanstack/react-query";
import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation, useSendForm } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const listTaskDocumentRequests = async (taskId: string) =>
  (await callApi("taskDocumentRequests.list", { taskId })).items;

/** The documents that the firm has requested from the client for a task. */
export const useTaskDocumentRequests = (taskId: string) =>
  useQueryById(["taskDocumentRequests"], listTaskDocumentRequests, taskId);

export const useCreateTaskDocumentRequests = (taskId: string) =>
  useApiMutation(
    "taskDocumentRequests.create",
    (send, items: RendererInput<"taskDocumentRequests.create">["items"]) => send({ taskId, items }),
  );
export const useUpdateTaskDocumentRequest = () => useApiMutation("taskDocumentRequests.update");
export const useMarkAllTaskDocumentRequests = (taskId: string) =>
  useApiMutation("taskDocumentRequests.markAll", (send, received: boolean) => send({ taskId, received }));
export const useRemoveTaskDocumentRequest = () => useApiMutation("taskDocumentRequests.delete", sendId);

export const useSendTaskDocumentRequestEmail = () =>
  useMutation({ mutationFn: useSendForm("taskDocumentRequests.sendEmail") });
