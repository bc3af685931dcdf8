import type { PickedFile } from "@/bridge/channels";
import { FILE_LIMITS, tooLarge } from "@/contract/choices/files";
import { tellFailure, useToastStore } from "@/ui/kit/overlays/toastStore";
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

/** Puts a copy of a stored file where the user wants it. */
export async function saveCopy(
  read: () => ReturnType<FileStore["read"]>,
  notSaved = "Could not download file",
): Promise<void> {
  try {
    const { originalName, base64Data } = await read();
    const isSaved = await window.api.saveFile({ suggestedName: originalName, base64Data });
    if (isSaved) useToastStore.getState().push({ title: "File saved", tone: "success" });
  } catch (error) {
    tellFailure(notSaved, error);
  }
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
  const removing = useSaving(remove, { done: removed, failed: notRemoved });

  return {
    add: () => adding.save(),
    isAdding: adding.isSaving,
    saveCopy: (id: string) => saveCopy(() => read(id), notSaved),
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
