import { Paperclip } from "lucide-react";
import { useTaskAttachments } from "@/ui/data/taskAttachments";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { TrashButton } from "@/ui/kit/TrashButton";
import { QueryState } from "@/ui/records/QueryState";
import { PanelHeading } from "./PanelHeading";
import { useTaskFiles } from "./useTaskFiles";

/** The task's own files. Receipts stand with their expenses. */
export function FilesTab({ taskId }: { taskId: string }) {
  const query = useTaskAttachments(taskId);
  const files = useTaskFiles(taskId);
  return (
    <>
      <PanelHeading title={query.data ? `Files (${query.data.length})` : "Files"}>
        <Button size="sm" disabled={files.isAdding} onClick={files.add}>
          <Icon icon={Paperclip} size={13} />
          Attach
        </Button>
      </PanelHeading>
      {query.data && query.data.length > 0 ? (
        <ul>
          {query.data.map(({ id, originalName }) => (
            <li key={id} className="flex items-center gap-2 border-faintest border-b py-1 last:border-0">
              <Icon icon={Paperclip} size={14} color="faint" />
              <button
                type="button"
                title={originalName}
                onClick={() => files.saveCopy(id)}
                className="min-w-0 flex-1 truncate text-left text-brand hover:underline"
              >
                {originalName}
              </button>
              <TrashButton
                title="Remove"
                aria-label={`Remove ${originalName}`}
                disabled={files.isRemoving}
                onClick={() => files.remove(id)}
              />
            </li>
          ))}
        </ul>
      ) : (
        <QueryState query={query} what="files">
          <EmptyState icon={Paperclip} title="No files attached yet." />
        </QueryState>
      )}
    </>
  );
}
