import type { PickedFile } from "@/bridge/channels";
import { FILE_LIMITS, fileTooLargeMessage } from "@/contract/constants/files";
import { useSaving } from "./useSaving";

interface FileStore {
  upload: (file: PickedFile) => Promise<unknown>;
  read: (id: string) => Promise<{ originalName: string; base64Data: string }>;
  remove: (id: string) => Promise<unknown>;
}

interface FileMessages {
  /** The title of the toast after a file was added. The file's name is shown below it. */
  addedTitle?: string;
  removedTitle?: string;
  /** The titles of the toasts after a failure. The reason is shown below them. */
  addErrorTitle?: string;
  downloadErrorTitle?: string;
  removeErrorTitle?: string;
}

/** Lets the user choose a file. Returns null if the user cancels. */
export async function pickDocument(): Promise<PickedFile | null> {
  const file = await window.api.pickFile();
  if (file && file.base64Data.length > FILE_LIMITS.document)
    throw new Error(fileTooLargeMessage(FILE_LIMITS.document));
  return file;
}

/** Downloads stored files to a place that the user chooses. A double click asks for the place only once. */
export function useFileDownload<Id = string>(
  read: (id: Id) => ReturnType<FileStore["read"]>,
  { successMessage = "File saved", errorTitle = "Could not download file" } = {},
) {
  const { save, isSaving } = useSaving(
    async (id: Id) => {
      const { originalName, base64Data } = await read(id);
      return window.api.saveFile({ suggestedName: originalName, base64Data });
    },
    { successMessage: (isSaved) => isSaved && successMessage, errorTitle },
  );
  return { downloadFile: save, isDownloading: isSaving };
}

/** Actions for the files of a record: add a file from this computer, download a copy, or remove it. */
export function useStoredFiles(
  { upload, read, remove }: FileStore,
  {
    addedTitle = "File attached",
    removedTitle,
    addErrorTitle = "Could not attach file",
    downloadErrorTitle,
    removeErrorTitle = "Could not remove file",
  }: FileMessages = {},
) {
  const adding = useSaving(
    async () => {
      const file = await pickDocument();
      if (!file) return undefined;
      await upload(file);
      return file.fileName;
    },
    {
      successMessage: (fileName) => !!fileName && { title: addedTitle, body: fileName },
      errorTitle: addErrorTitle,
    },
  );
  const copies = useFileDownload(read, { errorTitle: downloadErrorTitle });
  const removing = useSaving(remove, { successMessage: removedTitle, errorTitle: removeErrorTitle });

  return {
    add: () => adding.save(),
    isAdding: adding.isSaving,
    ...copies,
    remove: removing.save,
    isRemoving: removing.isSaving,
  };
}

const KILOBYTE = 1024;

/** Returns a text such as "950 B", "12.4 KB" or "3.1 MB". */
export function formatSize(bytes: number): string {
  if (bytes < KILOBYTE) return `${bytes} B`;
  const [size, unit] = bytes < KILOBYTE ** 2 ? [bytes / KILOBYTE, "KB"] : [bytes / KILOBYTE ** 2, "MB"];
  return `${size.toFixed(1)} ${unit}`;
}
