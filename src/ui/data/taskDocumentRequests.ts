import { useMutation } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

const RESOURCE = "task-document-requests";
const list = async (taskId: string) => (await callApi("taskDocumentRequests.list", { taskId })).items;

/** What the firm asks of the client for a task. */
export const useTaskDocumentRequests = (taskId: string) => useById(["taskDocumentRequests"], list, taskId);

export const useCreateTaskDocumentRequests = (taskId: string) =>
  useChange(
    (items: PageInput<"taskDocumentRequests.create">["items"]) =>
      callApi("taskDocumentRequests.create", { taskId, items }),
    RESOURCE,
  );
export const useUpdateTaskDocumentRequest = () =>
  useChange(
    (changes: PageInput<"taskDocumentRequests.update">) => callApi("taskDocumentRequests.update", changes),
    RESOURCE,
  );
export const useMarkAllTaskDocumentRequests = (taskId: string) =>
  useChange((received: boolean) => callApi("taskDocumentRequests.markAll", { taskId, received }), RESOURCE);
export const useRemoveTaskDocumentRequest = () =>
  useChange((id: string) => callApi("taskDocumentRequests.delete", { id }), RESOURCE);

export const useSendTaskDocumentRequestEmail = () =>
  useMutation({
    mutationFn: (mail: PageInput<"taskDocumentRequests.sendEmail">) =>
      callApi("taskDocumentRequests.sendEmail", mail),
  });
