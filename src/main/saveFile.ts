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
  await writeFile(filePath, await content());
  return true;
}
