import { Files, FileText } from "lucide-react";
import {
  readClientDocument,
  useClientDocuments,
  useRemoveClientDocument,
  useUploadClientDocument,
} from "@/ui/data/clientDocuments";
import { Button } from "@/ui/kit/Button";
import { formatDateOnly } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { hueFor } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { SectionCard } from "@/ui/kit/SectionCard";
import { FileButtons } from "@/ui/records/FileButtons";
import { QueryState } from "@/ui/records/QueryState";
import { useFilePreview } from "@/ui/records/useFilePreview";
import { formatSize, useStoredFiles } from "@/ui/records/useStoredFiles";

/** The files that the firm shares with the client through the client portal. */
export function ClientDocumentsTab({ clientId }: { clientId: string }) {
  const query = useClientDocuments(clientId);
  const documents = query.data ?? [];
  const files = useStoredFiles(
    {
      upload: useUploadClientDocument(clientId).mutateAsync,
      read: readClientDocument,
      remove: useRemoveClientDocument().mutateAsync,
    },
    {
      addedTitle: "Document shared",
      removedTitle: "Document removed",
      addErrorTitle: "Could not upload document",
      downloadErrorTitle: "Could not download document",
      removeErrorTitle: "Could not remove document",
    },
  );
  const { open, isOpening, preview } = useFilePreview({
    read: readClientDocument,
    downloadFile: files.downloadFile,
  });

  return (
    <SectionCard
      icon={Files}
      hue="teal"
      title="Documents"
      count={query.data?.length}
      actions={
        <Button size="sm" variant="primary" disabled={files.isAdding} onClick={files.add}>
          + Share document
        </Button>
      }
    >
      {documents.length > 0 ? (
        <ul>
          {documents.map((document) => {
            const { id, originalName, sizeBytes, createdAt } = document;
            return (
              <li key={id} className="flex items-center gap-3 border-faintest border-t px-4 py-2">
                <IconTile icon={FileText} hue={hueFor(originalName.split(".").at(-1)!)} size={34} />
                <div className="min-w-0 flex-1">
                  <button
                    type="button"
                    title={originalName}
                    // Unlike a disabled button, this one can get the focus back when the preview closes.
                    aria-disabled={isOpening(id)}
                    className="block max-w-full truncate font-semibold text-primary hover:text-brand hover:underline aria-disabled:opacity-50"
                    onClick={() => open(document)}
                  >
                    {originalName}
                  </button>
                </div>
                <span className="w-18 shrink-0 text-right font-mono text-small">{formatSize(sizeBytes)}</span>
                <span className="w-24 shrink-0 text-right font-mono text-small">
                  {formatDateOnly(createdAt)}
                </span>
                <FileButtons file={document} files={files} />
              </li>
            );
          })}
        </ul>
      ) : (
        <QueryState query={query} noun="documents">
          <EmptyState
            icon={Files}
            hue="teal"
            title="No documents shared"
            description="Files you share here become visible to this client in the client portal."
          />
        </QueryState>
      )}
      {preview}
    </SectionCard>
  );
}
