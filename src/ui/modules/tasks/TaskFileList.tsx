import { Paperclip, Trash2 } from "lucide-react";
import type { TaskAttachment } from "@/contract/taskAttachments";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import type { useTaskFiles } from "./useTaskFiles";

interface TaskFileListProps {
  attachments: readonly TaskAttachment[];
  fileActions: ReturnType<typeof useTaskFiles>;
}

/** Lists a task's files. A click on a file's name downloads it. */
export const TaskFileList = ({ attachments, fileActions }: TaskFileListProps) => (
  <ul>
    {attachments.map(({ id, originalName }) => (
      <li key={id} className="flex items-center gap-2 border-faintest border-b py-1 last:border-0">
        <Icon icon={Paperclip} size={14} color="faint" />
        <button
          type="button"
          title={originalName}
          disabled={fileActions.isDownloading}
          onClick={() => fileActions.downloadFile(id)}
          className="min-w-0 flex-1 truncate text-left text-brand hover:underline disabled:opacity-50"
        >
          {originalName}
        </button>
        <IconButton
          icon={Trash2}
          color="danger"
          title="Remove"
          aria-label={`Remove ${originalName}`}
          disabled={fileActions.isRemoving}
          onClick={() => fileActions.remove(id)}
        />
      </li>
    ))}
  </ul>
);
