import { dialog, type OpenDialogOptions } from "electron";
import { getMainWindow } from "./mainWindow";

let isAsking = false;

/**
 * Asks the user for one file. The answer is its path, or nothing when the user cancels. The second half of a double
 * click would ask him once more, and gets nothing.
 */
export async function chooseFile(
  what: Pick<OpenDialogOptions, "title" | "filters">,
): Promise<string | undefined> {
  if (isAsking) return undefined;
  isAsking = true;
  try {
    const options: OpenDialogOptions = { ...what, properties: ["openFile"] };
    const window = getMainWindow();
    const { canceled, filePaths } = await (window
      ? dialog.showOpenDialog(window, options)
      : dialog.showOpenDialog(options));
    return canceled ? undefined : filePaths[0];
  } finally {
    isAsking = false;
  }
}
