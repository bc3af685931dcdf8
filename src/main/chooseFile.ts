import { dialog, type OpenDialogOptions } from "electron";
import { getMainWindow } from "./mainWindow";

let isDialogOpen = false;

/** Returns the file's path; undefined when the user cancels, or has opened the dialog twice by a double click. */
export async function chooseFile(
  dialogOptions: Pick<OpenDialogOptions, "title" | "filters">,
): Promise<string | undefined> {
  if (isDialogOpen) return undefined;
  isDialogOpen = true;
  try {
    const options: OpenDialogOptions = { ...dialogOptions, properties: ["openFile"] };
    const window = getMainWindow();
    const { canceled, filePaths } = await (window
      ? dialog.showOpenDialog(window, options)
      : dialog.showOpenDialog(options));
    return canceled ? undefined : filePaths[0];
  } finally {
    isDialogOpen = false;
  }
}
