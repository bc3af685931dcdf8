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

const nextResults: string[][] = [];

/** Sets the files that the next file dialog returns. An empty list simulates that the user cancels it. */
export function answerNextDialog(files: string[]): void {
  nextResults.push(files);
}

/** The window to which the dialog belongs is optional. */
type DialogArguments<Options> = [options: Options] | [window: BrowserWindow | undefined, options: Options];

function readArguments<Options extends { filters?: FileFilter[] }>(args: DialogArguments<Options>) {
  const window = args.length === 2 ? args[0] : undefined;
  if (window?.isDestroyed()) throw new TypeError("Object has been destroyed");
  const options = args.at(-1) as Options;
  const extensionWithDot = options.filters
    ?.flatMap(({ extensions }) => extensions)
    .find((name) => name.startsWith("."));
  if (extensionWithDot)
    throw new Error(
      `Electron would show no files: remove the dot from the filter's extension "${extensionWithDot}".`,
    );
  return { window, options };
}

/** Clicks a file input in the page, which opens Chromium's file chooser. Returns the paths of the chosen files. */
async function openFileChooser(window: BrowserWindow, options: OpenDialogOptions): Promise<string[]> {
  const devTools = await window.webContents.getDevTools();
  const acceptedExtensions = (options.filters ?? []).flatMap(({ extensions }) =>
    extensions.map((extension) => `.${extension}`),
  );
  const inputProperties = JSON.stringify({
    type: "file",
    accept: acceptedExtensions.includes(".*") ? "" : acceptedExtensions.join(),
    multiple: options.properties?.includes("multiSelections") ?? false,
  });
  const { result } = await devTools.send("Runtime.evaluate", {
    userGesture: true,
    awaitPromise: true,
    expression: `new Promise((resolve) => {
      const input = Object.assign(document.createElement("input"), ${inputProperties});
      input.onchange = () => resolve([...input.files]);
      input.oncancel = () => resolve([]);
      input.click();
    })`,
  });
  const { result: properties } = await devTools.send("Runtime.getProperties", {
    objectId: result.objectId!,
    ownProperties: true,
  });
  const fileProperties = properties.filter(({ name, value }) => /^\d+$/.test(name) && value?.objectId);
  return Promise.all(
    fileProperties.map(
      async ({ value }) => (await devTools.send("DOM.getFileInfo", { objectId: value!.objectId! })).path,
    ),
  );
}

export const dialog = {
  async showOpenDialog(...args: DialogArguments<OpenDialogOptions>): Promise<OpenDialogReturnValue> {
    const { window = BrowserWindow.getAllWindows()[0], options } = readArguments(args);
    const filePaths = nextResults.shift() ?? (await openFileChooser(window, options));
    return { canceled: filePaths.length === 0, filePaths };
  },

  /** If a test hasn't set a result, the file is saved under the suggested name. */
  async showSaveDialog(...args: DialogArguments<SaveDialogOptions>): Promise<SaveDialogReturnValue> {
    const { defaultPath = "untitled" } = readArguments(args).options;
    const [filePath = ""] = nextResults.shift() ?? [resolve(app.getPath("downloads"), defaultPath)];
    return { canceled: filePath === "", filePath };
  },
} satisfies Partial<Record<keyof Dialog, unknown>>;
