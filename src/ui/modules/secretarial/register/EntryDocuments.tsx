import { Paperclip, Trash2, Upload } from "lucide-react";
import { useState } from "react";
import type { SecretarialDocument } from "@/contract/secretarialDocuments";
import type { DocSlot } from "@/rules/secretarial/common/model";
import {
  readSecretarialDocument,
  useDeleteSecretarialDocument,
  useUploadSecretarialDocument,
} from "@/ui/data/secretarial";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { useSaving } from "@/ui/records/useSaving";
import { pickDocument, useFileDownload } from "@/ui/records/useStoredFiles";

interface EntryDocumentsProps {
  /** The kinds of documents that the entry can have. */
  slots: readonly DocSlot[];
  documents: readonly SecretarialDocument[];
  /** Returns undefined if the entry is new and can't be saved yet. */
  getRecordIdForDocument: () => Promise<string | undefined>;
  canUpload: boolean;
  isSaving: boolean;
}

const KILOBYTE = 1024;

async function readDocument(id: string) {
  const { fileName: originalName, base64Data } = await readSecretarialDocument(id);
  return { originalName, base64Data };
}

/** The documents of an entry, with an upload button for each kind. */
export function EntryDocuments({
  slots,
  documents,
  getRecordIdForDocument,
  canUpload,
  isSaving,
}: EntryDocumentsProps) {
  const upload = useUploadSecretarialDocument();
  const fileUpload = useSaving(
    async (slot: string) => {
      const recordId = await getRecordIdForDocument();
      const file = recordId && (await pickDocument());
      if (!file) return undefined;
      await upload.mutateAsync({ recordId, slot, ...file });
      return file.fileName;
    },
    {
      successMessage: (fileName) => !!fileName && { title: "Document attached", body: fileName },
      errorTitle: "Could not upload document",
    },
  );
  const removal = useSaving(useDeleteSecretarialDocument().mutateAsync, {
    successMessage: "Document removed",
    errorTitle: "Could not remove document",
  });
  const [removedId, setRemovedId] = useState<string>();

  const { downloadFile, isDownloading } = useFileDownload(readDocument, {
    errorTitle: "Could not download document",
  });

  if (slots.length === 0) return <p className="text-faint">No documents for this entry type.</p>;
  return (
    <>
      <ul className="grid grid-cols-2 gap-2">
        {slots.map(({ k, l, opt }) => {
          const slotDocuments = documents.filter(({ slot }) => slot === k);
          return (
            <li
              key={k}
              className={cn(
                "min-w-0 rounded-control border py-2 pr-2 pl-3",
                slotDocuments.length > 0 ? "border-success-tint bg-success-tint" : "border-faint",
              )}
            >
              <div className="flex items-start justify-between gap-2">
                <h4 className="pt-1 font-medium text-control text-primary">
                  {l}
                  {opt && " (optional)"}
                </h4>
                {canUpload && (
                  <Button
                    size="sm"
                    variant={slotDocuments.length > 0 ? "outlined" : "secondary"}
                    aria-label={`Upload ${l}`}
                    disabled={fileUpload.isSaving || isSaving}
                    onClick={() => fileUpload.save(k)}
                  >
                    <Icon icon={Upload} size={13} />
                    Upload
                  </Button>
                )}
              </div>
              {slotDocuments.length === 0 && (
                <p className="text-small text-subtle leading-6.5">Not uploaded</p>
              )}
              {slotDocuments.map(({ id, fileName, sizeBytes }) => (
                <p key={id} className="flex h-6.5 items-center gap-1.5 text-small text-subtle">
                  <Icon icon={Paperclip} size={13} />
                  <button
                    type="button"
                    className="min-w-0 truncate font-medium text-brand hover:underline disabled:opacity-50"
                    disabled={isDownloading}
                    onClick={() => downloadFile(id)}
                  >
                    {fileName}
                  </button>
                  <span className="shrink-0">{Math.max(1, Math.round(sizeBytes / KILOBYTE))} KB</span>
                  {canUpload && (
                    <span className="ml-auto">
                      <IconButton
                        icon={Trash2}
                        title="Remove document"
                        aria-label={`Remove document ${fileName}`}
                        onClick={() => setRemovedId(id)}
                      />
                    </span>
                  )}
                </p>
              ))}
            </li>
          );
        })}
      </ul>
      {removedId && (
        <ConfirmDialog
          tone="danger"
          title="Remove document?"
          description="The file is removed from this entry."
          confirmLabel="Remove"
          onConfirm={() => removal.save(removedId)}
          onClose={() => setRemovedId(undefined)}
        />
      )}
    </>
  );
}
