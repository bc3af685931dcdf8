import { Paperclip } from "lucide-react";
import { useTaskAttachments } from "@/ui/data/taskAttachments";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { TaskFileList } from "@/ui/modules/tasks/TaskFileList";
import { useTaskFiles } from "@/ui/modules/tasks/useTaskFiles";
import { QueryState } from "@/ui/records/QueryState";
import { PanelHeading } from "./PanelHeading";

/** The files that are attached to the task. The receipts of its expenses aren't included. */
export function FilesTab({ taskId }: { taskId: string }) {
  const query = useTaskAttachments(taskId);
  const fileActions = useTaskFiles(taskId);
  return (
    <>
      <PanelHeading title={query.data ? `Files (${query.data.length})` : "Files"}>
        <Button size="sm" disabled={fileActions.isAdding} onClick={fileActions.add}>
          <Icon icon={Paperclip} size={13} />
          Attach
        </Button>
      </PanelHeading>
      {query.data && query.data.length > 0 ? (
        <TaskFileList attachments={query.data} fileActions={fileActions} />
      ) : (
        <QueryState query={query} noun="files">
          <EmptyState icon={Paperclip} title="No files attached yet." />
        </QueryState>
      )}
    </>
  );
}
