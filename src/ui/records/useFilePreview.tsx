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
  const { save: show, isSaving: isOpening } = useSaving(
    async (id: string) => {
      const found = await read(id);
      if (canPreview(found.mimeType)) setFile(found);
      else await saveCopy(id);
    },
    { failed: "Could not open document" },
  );

  return {
    /** Without its type, a file is read to find out. */
    open: ({ id, mimeType }: { id: string; mimeType?: string }) => {
      if (mimeType && !canPreview(mimeType)) return saveCopy(id);
      setOpeningId(id);
      return show(id);
    },
    isOpening: (id: string) => isOpening && id === openingId,
    preview: file && <FilePreviewDialog file={file} onClose={() => setFile(undefined)} />,
  };
}
