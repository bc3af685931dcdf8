import { resolve } from "node:path";
import type {
  Dialog,
  FileFilter,
  OpenDialogOptions,
  OpenDialogReturnValue,
  SaveDialogOptions,
  SaveDialogReturnValue,
} from "electron";
import { app } from "./app";
import { BrowserWindow } from "./window";

const answers: string[][] = [];

/** Sets what the next file dialog answers: the chosen files, or none when the user cancels. */
export function answerNextDialog(files: string[]): void {
  answers.push(files);
}

/** The window that a dialog belongs to may be left out. */
type Asked<Options> = [options: Options] | [window: BrowserWindow | undefined, options: Options];

function read<Options extends { filters?: FileFilter[] }>(asked: Asked<Options>) {
  const window = asked.length === 2 ? asked[0] : undefined;
  if (window?.isDestroyed()) throw new TypeError("Object has been destroyed");
  const options = asked.at(-1) as Options;
  const dotted = options.filters
    ?.flatMap(({ extensions }) => extensions)
    .find((name) => name.startsWith("."));
  if (dotted) throw new Error(`Electron would show no file: the filter names "${dotted}" with its dot.`);
  return { window, options };
}

/** The page's own file chooser, opened for the host: Chromium tells where the chosen files lie. */
async function chooseInPage(window: BrowserWindow, options: OpenDialogOptions): Promise<string[]> {
  const devTools = await window.webContents.devTools();
  const accept = (options.filters ?? []).flatMap(({ extensions }) =>
    extensions.map((extension) => `.${extension}`),
  );
  const settings = JSON.stringify({
    type: "file",
    accept: accept.includes(".*") ? "" : accept.join(),
    multiple: options.properties?.includes("multiSelections") ?? false,
  });
  const { result } = await devTools.send("Runtime.evaluate", {
    userGesture: true,
    awaitPromise: true,
    expression: `new Promise((resolve) => {
      const input = Object.assign(document.createElement("input"), ${settings});
      input.onchange = () => resolve([...input.files]);
      input.oncancel = () => resolve([]);
      input.click();
    })`,
  });
  const { result: files } = await devTools.send("Runtime.getProperties", {
    objectId: result.objectId!,
    ownProperties: true,
  });
  const chosen = files.filter(({ name, value }) => /^\d+$/.test(name) && value?.objectId);
  return Promise.all(
    chosen.map(
      async ({ value }) => (await devTools.send("DOM.getFileInfo", { objectId: value!.objectId! })).path,
    ),
  );
}

export const dialog = {
  async showOpenDialog(...asked: Asked<OpenDialogOptions>): Promise<OpenDialogReturnValue> {
    const { window = BrowserWindow.getAllWindows()[0], options } = read(asked);
    const filePaths = answers.shift() ?? (await chooseInPage(window, options));
    return { canceled: filePaths.length === 0, filePaths };
  },

  /** Without an answer set before, the user keeps the suggested name. */
  async showSaveDialog(...asked: Asked<SaveDialogOptions>): Promise<SaveDialogReturnValue> {
    const { defaultPath = "untitled" } = read(asked).options;
    const [filePath = ""] = answers.shift() ?? [resolve(app.getPath("downloads"), defaultPath)];
    return { canceled: filePath === "", filePath };
  },
} satisfies Partial<Record<keyof Dialog, unknown>>;
