import { useState } from "react";
import { canPreview, FilePreviewDialog, type PreviewedFile } from "./FilePreviewDialog";
import { useSaving } from "./useSaving";

interface PreviewOptions {
  read: (id: string) => Promise<PreviewedFile>;
  /** Called for files that the app can't show. */
  downloadFile: (id: string) => Promise<void>;
}

/** Shows a stored file in a dialog. The caller has to render `preview`. */
export function useFilePreview({ read, downloadFile }: PreviewOptions) {
  const [file, setFile] = useState<PreviewedFile>();
  const [openingId, setOpeningId] = useState<string>();
  const { save: show, isSaving: isOpening } = useSaving(
    async (id: string) => {
      const loadedFile = await read(id);
      if (canPreview(loadedFile.mimeType)) setFile(loadedFile);
      else await downloadFile(id);
    },
    { errorTitle: "Could not open document" },
  );

  return {
    /** Without a `mimeType`, the file is loaded to find out its type. */
    open: ({ id, mimeType }: { id: string; mimeType?: string }) => {
      if (mimeType && !canPreview(mimeType)) return downloadFile(id);
      setOpeningId(id);
      return show(id);
    },
    isOpening: (id: string) => isOpening && id === openingId,
    preview: file && <FilePreviewDialog file={file} onClose={() => setFile(undefined)} />,
  };
}
