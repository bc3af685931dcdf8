import {
  readTaskAttachment,
  useRemoveTaskAttachment,
  useUploadTaskAttachment,
} from "@/ui/data/taskAttachments";
import { useStoredFiles } from "@/ui/records/useStoredFiles";

/** Actions for the files that are attached to a task. */
export const useTaskFiles = (taskId: string) =>
  useStoredFiles({
    upload: useUploadTaskAttachment(taskId).mutateAsync,
    read: readTaskAttachment,
    remove: useRemoveTaskAttachment().mutateAsync,
  });
