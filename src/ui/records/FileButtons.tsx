import { Button } from "@/ui/kit/Button";
import type { useStoredFiles } from "./useStoredFiles";

interface FileButtonsProps {
  file: { id: string; originalName: string };
  files: Pick<ReturnType<typeof useStoredFiles>, "downloadFile" | "isDownloading" | "remove" | "isRemoving">;
}

/** The buttons at the end of a stored file's row. */
export const FileButtons = ({ file: { id, originalName }, files }: FileButtonsProps) => (
  <>
    <Button
      size="sm"
      aria-label={`Download ${originalName}`}
      disabled={files.isDownloading}
      onClick={() => files.downloadFile(id)}
    >
      Download
    </Button>
    <Button
      size="sm"
      variant="ghost"
      aria-label={`Remove ${originalName}`}
      disabled={files.isRemoving}
      onClick={() => files.remove(id)}
    >
      Remove
    </Button>
  </>
);
