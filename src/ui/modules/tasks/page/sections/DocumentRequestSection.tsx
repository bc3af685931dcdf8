import { FileQuestionMark, Files, Mail } from "lucide-react";
import { useRef, useState } from "react";
import type { TaskDocumentRequest } from "@/contract/taskDocumentRequests";
import type { Task } from "@/contract/tasks";
import { readClientDocument } from "@/ui/data/clientDocuments";
import {
  useMarkAllTaskDocumentRequests,
  useRemoveTaskDocumentRequest,
  useTaskDocumentRequests,
  useUpdateTaskDocumentRequest,
} from "@/ui/data/taskDocumentRequests";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";
import { useSectionState } from "@/ui/modules/tasks/page/sectionState";
import { QueryState } from "@/ui/records/QueryState";
import { useEntryDialog } from "@/ui/records/useEntryDialog";
import { useFilePreview } from "@/ui/records/useFilePreview";
import { useSaving } from "@/ui/records/useSaving";
import { useFileDownload } from "@/ui/records/useStoredFiles";
import { AddDocumentRequestDialog } from "./AddDocumentRequestDialog";
import { SectionPanel } from "./SectionPanel";
import { TaskDocumentRequestMailDialog } from "./TaskDocumentRequestMailDialog";
import { TickRow } from "./TickRow";

/** What the client is asked to send for the task, and what of it has come. */
export function DocumentRequestSection({ task }: { task: Task }) {
  const query = useTaskDocumentRequests(task.id);
  const requests = query.data ?? [];
  const update = useUpdateTaskDocumentRequest().mutateAsync;
  const remove = useRemoveTaskDocumentRequest().mutateAsync;
  const markAll = useSaving(useMarkAllTaskDocumentRequests(task.id).mutateAsync, {
    errorTitle: "Could not update document requests",
  });
  const copies = useFileDownload(readClientDocument);
  const { preview, ...previews } = useFilePreview({
    read: readClientDocument,
    downloadFile: copies.downloadFile,
  });
  const adding = useEntryDialog();
  const [isMailOpen, setIsMailOpen] = useSectionState("mail.isOpen", false);
  const [hasAskedForMail, setHasAskedForMail] = useState(false);
  const mailButton = useRef<HTMLButtonElement>(null);
  const focusFallback = useFocusFallback(() => mailButton.current);

  return (
    <SectionPanel
      title="Document Request List"
      isForReading
      actions={
        <>
          <IconButton
            icon={Mail}
            ref={mailButton}
            title="Email"
            disabled={!query.data}
            onClick={() => {
              setHasAskedForMail(true);
              setIsMailOpen(true);
            }}
          />
          <Button
            size="sm"
            disabled={requests.length === 0 || markAll.isSaving}
            onClick={() => markAll.save(true)}
          >
            Mark All as Received
          </Button>
          <Button size="sm" variant="tinted" onClick={adding.open}>
            Add More List
          </Button>
        </>
      }
    >
      {requests.length > 0 ? (
        <ul>
          {requests.map((request) => (
            <TickRow
              key={request.id}
              name={request.name}
              isTicked={request.received}
              onTick={(received) => update({ id: request.id, received })}
              notTicked="Could not update document request"
              onRemove={() => remove(request.id)}
              notRemoved="Could not remove document request"
              details={<RequestDetails request={request} files={{ ...copies, ...previews }} />}
            >
              <Badge variant={request.received ? "success" : "neutral"}>
                {request.received ? "Received" : "Pending"}
              </Badge>
            </TickRow>
          ))}
        </ul>
      ) : (
        <QueryState query={query} noun="document requests">
          <EmptyState
            icon={FileQuestionMark}
            title="No document requests found. Add your first document request."
          />
        </QueryState>
      )}
      <div {...focusFallback}>
        {isMailOpen && query.data && (
          <TaskDocumentRequestMailDialog
            task={task}
            requests={query.data}
            takesFocus={hasAskedForMail}
            onClose={() => setIsMailOpen(false)}
          />
        )}
      </div>
      {preview}
      {adding.dialog && <AddDocumentRequestDialog taskId={task.id} {...adding.dialog} />}
    </SectionPanel>
  );
}

interface RequestDetailsProps {
  request: TaskDocumentRequest;
  files: Pick<ReturnType<typeof useFilePreview>, "open" | "isOpening"> &
    ReturnType<typeof useFileDownload<string>>;
}

/** What exactly is asked for, and what the client has handed in through his portal. */
function RequestDetails({
  request,
  files: { open, isOpening, downloadFile, isDownloading },
}: RequestDetailsProps) {
  const { description, clientDocumentId: id, clientDocumentName } = request;
  return (
    <>
      {description && <p className="wrap-anywhere text-small text-subtle">{description}</p>}
      {id && (
        <div className="mt-1 flex flex-wrap items-center gap-2">
          <p className="flex min-w-0 items-center gap-1.5 text-small text-subtle">
            <Icon icon={Files} size={13} />
            <span className="truncate">{clientDocumentName}</span>
          </p>
          <Button
            size="sm"
            title="Review submitted document"
            disabled={isOpening(id)}
            onClick={() => open({ id })}
          >
            {isOpening(id) ? "Opening…" : "Review"}
          </Button>
          <Button
            size="sm"
            title="Download submitted document"
            disabled={isDownloading}
            onClick={() => downloadFile(id)}
          >
            Download
          </Button>
        </div>
      )}
    </>
  );
}
