import type { PickedFile } from "@/bridge/channels";
import { FILE_LIMITS, tooLarge } from "@/contract/choices/files";
import { useSaving } from "./useSaving";

interface FileStore {
  upload: (file: PickedFile) => Promise<unknown>;
  read: (id: string) => Promise<{ originalName: string; base64Data: string }>;
  remove: (id: string) => Promise<unknown>;
}

interface Words {
  /** The title when a file was added, above its name. */
  added?: string;
  removed?: string;
  /** The titles above the reason when something fails. */
  notAdded?: string;
  notSaved?: string;
  notRemoved?: string;
}

/** Lets the user choose a file. Nothing when he changed his mind. */
export async function pickDocument(): Promise<PickedFile | null> {
  const file = await window.api.pickFile();
  if (file && file.base64Data.length > FILE_LIMITS.document) throw new Error(tooLarge(FILE_LIMITS.document));
  return file;
}

/** Puts copies of stored files where the user wants them. A double click asks him once where that is. */
export function useSaveCopy<Id = string>(
  read: (id: Id) => ReturnType<FileStore["read"]>,
  { done = "File saved", failed = "Could not download file" } = {},
) {
  const { save, isSaving } = useSaving(
    async (id: Id) => {
      const { originalName, base64Data } = await read(id);
      return window.api.saveFile({ suggestedName: originalName, base64Data });
    },
    { done: (isSaved) => isSaved && done, failed },
  );
  return { saveCopy: save, isSavingCopy: isSaving };
}

/** What people do with the files of a record: add one from this machine, keep a copy, remove one. */
export function useStoredFiles(
  { upload, read, remove }: FileStore,
  {
    added = "File attached",
    removed,
    notAdded = "Could not attach file",
    notSaved,
    notRemoved = "Could not remove file",
  }: Words = {},
) {
  const adding = useSaving(
    async () => {
      const file = await pickDocument();
      if (!file) return undefined;
      await upload(file);
      return file.fileName;
    },
    { done: (fileName) => !!fileName && { title: added, body: fileName }, failed: notAdded },
  );
  const copies = useSaveCopy(read, { failed: notSaved });
  const removing = useSaving(remove, { done: removed, failed: notRemoved });

  return {
    add: () => adding.save(),
    isAdding: adding.isSaving,
    ...copies,
    remove: removing.save,
    isRemoving: removing.isSaving,
  };
}

const KILOBYTE = 1024;

/** "950 B", "12.4 KB", "3.1 MB" */
export function formatSize(bytes: number): string {
  if (bytes < KILOBYTE) return `${bytes} B`;
  const [size, unit] = bytes < KILOBYTE ** 2 ? [bytes / KILOBYTE, "KB"] : [bytes / KILOBYTE ** 2, "MB"];
  return `${size.toFixed(1)} ${unit}`;
}
