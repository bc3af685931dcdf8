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
import { CheckboxRow } from "./CheckboxRow";
import { SectionPanel } from "./SectionPanel";
import { TaskDocumentRequestMailDialog } from "./TaskDocumentRequestMailDialog";

/** The documents that the client should send for the task, and whether they have been received. */
export function DocumentRequestSection({ task }: { task: Task }) {
  const query = useTaskDocumentRequests(task.id);
  const requests = query.data ?? [];
  const updateRequest = useUpdateTaskDocumentRequest().mutateAsync;
  const removeRequest = useRemoveTaskDocumentRequest().mutateAsync;
  const markAll = useSaving(useMarkAllTaskDocumentRequests(task.id).mutateAsync, {
    errorTitle: "Could not update document requests",
  });
  const fileDownload = useFileDownload(readClientDocument);
  const { preview, ...filePreview } = useFilePreview({
    read: readClientDocument,
    downloadFile: fileDownload.downloadFile,
  });
  const entryDialog = useEntryDialog();
  const [isMailOpen, setIsMailOpen] = useSectionState("mail.isOpen", false);
  const [hasOpenedMail, setHasOpenedMail] = useState(false);
  const mailButton = useRef<HTMLButtonElement>(null);
  const focusFallback = useFocusFallback(() => mailButton.current);

  return (
    <SectionPanel
      title="Document Request List"
      isNarrow
      actions={
        <>
          <IconButton
            icon={Mail}
            ref={mailButton}
            title="Email"
            disabled={!query.data}
            onClick={() => {
              setHasOpenedMail(true);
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
          <Button size="sm" variant="tinted" onClick={entryDialog.open}>
            Add More List
          </Button>
        </>
      }
    >
      {requests.length > 0 ? (
        <ul>
          {requests.map((request) => (
            <CheckboxRow
              key={request.id}
              name={request.name}
              isChecked={request.received}
              onCheckedChange={(received) => updateRequest({ id: request.id, received })}
              checkErrorTitle="Could not update document request"
              onRemove={() => removeRequest(request.id)}
              removeErrorTitle="Could not remove document request"
              details={<RequestDetails request={request} fileActions={{ ...fileDownload, ...filePreview }} />}
            >
              <Badge variant={request.received ? "success" : "neutral"}>
                {request.received ? "Received" : "Pending"}
              </Badge>
            </CheckboxRow>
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
            autoFocus={hasOpenedMail}
            onClose={() => setIsMailOpen(false)}
          />
        )}
      </div>
      {preview}
      {entryDialog.dialog && <AddDocumentRequestDialog taskId={task.id} {...entryDialog.dialog} />}
    </SectionPanel>
  );
}

interface RequestDetailsProps {
  request: TaskDocumentRequest;
  fileActions: Pick<ReturnType<typeof useFilePreview>, "open" | "isOpening"> &
    ReturnType<typeof useFileDownload<string>>;
}

/** The description of the requested document, and the file that the client has submitted in the portal. */
function RequestDetails({
  request,
  fileActions: { open, isOpening, downloadFile, isDownloading },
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
