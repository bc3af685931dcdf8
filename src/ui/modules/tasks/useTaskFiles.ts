import {
  readTaskAttachment,
  useRemoveTaskAttachment,
  useUploadTaskAttachment,
} from "@/ui/data/taskAttachments";
import { useStoredFiles } from "@/ui/records/useStoredFiles";

/** The files that lie with a task. */
export const useTaskFiles = (taskId: string) =>
  useStoredFiles({
    upload: useUploadTaskAttachment(taskId).mutateAsync,
    read: readTaskAttachment,
    remove: useRemoveTaskAttachment().mutateAsync,
  });
