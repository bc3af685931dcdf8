import { Button } from "@/ui/kit/Button";
import type { useStoredFiles } from "./useStoredFiles";

interface FileButtonsProps {
  file: { id: string; originalName: string };
  files: Pick<ReturnType<typeof useStoredFiles>, "saveCopy" | "isSavingCopy" | "remove" | "isRemoving">;
}

/** What one does with a stored file, at the end of its row. */
export const FileButtons = ({ file: { id, originalName }, files }: FileButtonsProps) => (
  <>
    <Button
      size="sm"
      aria-label={`Download ${originalName}`}
      disabled={files.isSavingCopy}
      onClick={() => files.saveCopy(id)}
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
