import { writeFile } from "node:fs/promises";
import { dialog, type FileFilter, type SaveDialogOptions } from "electron";
import { cleanFileName } from "./cleanFileName";
import { getMainWindow } from "./mainWindow";

interface FileToSave {
  title: string;
  /** May contain characters that file names can't have. */
  suggestedName: string;
  filters?: FileFilter[];
  /** Called after the user has chosen where to save the file. */
  createContent: () => Uint8Array | Promise<Uint8Array>;
}

const FILE_IS_OPEN = "This file is open in another program. Close it or choose another name.";
const FOLDER_IS_PROTECTED = "You can't save files in this folder. Choose another folder.";
const WRITE_ERROR_MESSAGES: Partial<Record<string, string>> = {
  EBUSY: FILE_IS_OPEN,
  ETXTBSY: FILE_IS_OPEN,
  ENOSPC: "The disk is full. Free some space, or choose another folder.",
  EACCES: FOLDER_IS_PROTECTED,
  EPERM: FOLDER_IS_PROTECTED,
  EROFS: FOLDER_IS_PROTECTED,
  ENOENT: "This folder doesn't exist any more. Choose another folder.",
};

async function writeContent(path: string, content: Uint8Array): Promise<void> {
  try {
    await writeFile(path, content);
  } catch (cause) {
    const { code = "", message } = cause as NodeJS.ErrnoException;
    throw new Error(WRITE_ERROR_MESSAGES[code] ?? message, { cause });
  }
}

/** Returns false when the user cancels. */
export async function saveFile({
  title,
  suggestedName,
  filters,
  createContent,
}: FileToSave): Promise<boolean> {
  const options: SaveDialogOptions = {
    title,
    defaultPath: cleanFileName(suggestedName),
    filters,
    properties: ["showOverwriteConfirmation"],
  };
  const window = getMainWindow();
  const { canceled, filePath } = await (window
    ? dialog.showSaveDialog(window, options)
    : dialog.showSaveDialog(options));
  if (canceled || !filePath) return false;
  await writeContent(filePath, await createContent());
  return true;
}
