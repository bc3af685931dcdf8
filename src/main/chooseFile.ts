import { dialog, type OpenDialogOptions } from "electron";
import { getMainWindow } from "./mainWindow";

/** Asks the user for one file. The answer is its path, or nothing when the user cancels. */
export async function chooseFile(
  what: Pick<OpenDialogOptions, "title" | "filters">,
): Promise<string | undefined> {
  const options: OpenDialogOptions = { ...what, properties: ["openFile"] };
  const window = getMainWindow();
  const { canceled, filePaths } = await (window
    ? dialog.showOpenDialog(window, options)
    : dialog.showOpenDialog(options));
  return canceled ? undefined : filePaths[0];
}
