import { useState } from "react";
import { canPreview, FilePreviewDialog, type FileToShow } from "./FilePreviewDialog";
import { useSaving } from "./useSaving";

interface PreviewOptions {
  read: (id: string) => Promise<FileToShow>;
  /** For files that can't be looked at here. */
  saveCopy: (id: string) => Promise<void>;
}

/** Opens a stored file. The screen draws `preview` wherever it likes. */
export function useFilePreview({ read, saveCopy }: PreviewOptions) {
  const [file, setFile] = useState<FileToShow>();
  const [openingId, setOpeningId] = useState<string>();
  const { save: show, isSaving: isOpening } = useSaving(read, {
    failed: "Could not open document",
    close: setFile,
  });

  return {
    open: ({ id, mimeType }: { id: string; mimeType: string }) => {
      if (!canPreview(mimeType)) return saveCopy(id);
      setOpeningId(id);
      return show(id);
    },
    isOpening: (id: string) => isOpening && id === openingId,
    preview: file && <FilePreviewDialog file={file} onClose={() => setFile(undefined)} />,
  };
}
