import { writeFile } from "node:fs/promises";
import { dialog, type FileFilter, type SaveDialogOptions } from "electron";
import { cleanFileName } from "./cleanFileName";
import { getMainWindow } from "./mainWindow";

interface FileToSave {
  title: string;
  /** As a record names it: it may hold anything. */
  suggestedName: string;
  filters?: FileFilter[];
  /** Made once the user has chosen a place. */
  content: () => Uint8Array | Promise<Uint8Array>;
}

const IS_OPEN = "This file is open in another program. Close it or choose another name.";
const IS_PROTECTED = "You may not write here. Choose another place.";
/** What the system's codes mean to whoever saves a file. */
const REASONS: Partial<Record<string, string>> = {
  EBUSY: IS_OPEN,
  ETXTBSY: IS_OPEN,
  ENOSPC: "The disk is full. Make room or choose another place.",
  EACCES: IS_PROTECTED,
  EPERM: IS_PROTECTED,
  EROFS: IS_PROTECTED,
  ENOENT: "This folder doesn't exist any more. Choose another place.",
};

async function write(path: string, content: Uint8Array): Promise<void> {
  try {
    await writeFile(path, content);
  } catch (cause) {
    const { code = "", message } = cause as NodeJS.ErrnoException;
    throw new Error(REASONS[code] ?? message, { cause });
  }
}

/** Asks the user where the file goes and writes it there. False when the user cancels. */
export async function saveFile({ title, suggestedName, filters, content }: FileToSave): Promise<boolean> {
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
  await write(filePath, await content());
  return true;
}
