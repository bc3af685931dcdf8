import { useMutation } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { byId, useChange, useSendForm } from "./engine/useChange";

const list = async (taskId: string) => (await callApi("taskDocumentRequests.list", { taskId })).items;

/** What the firm asks of the client for a task. */
export const useTaskDocumentRequests = (taskId: string) => useById(["taskDocumentRequests"], list, taskId);

export const useCreateTaskDocumentRequests = (taskId: string) =>
  useChange("taskDocumentRequests.create", (send, items: PageInput<"taskDocumentRequests.create">["items"]) =>
    send({ taskId, items }),
  );
export const useUpdateTaskDocumentRequest = () => useChange("taskDocumentRequests.update");
export const useMarkAllTaskDocumentRequests = (taskId: string) =>
  useChange("taskDocumentRequests.markAll", (send, received: boolean) => send({ taskId, received }));
export const useRemoveTaskDocumentRequest = () => useChange("taskDocumentRequests.delete", byId);

export const useSendTaskDocumentRequestEmail = () =>
  useMutation({ mutationFn: useSendForm("taskDocumentRequests.sendEmail") });
