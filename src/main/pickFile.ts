import { readFile } from "node:fs/promises";
import { basename, extname } from "node:path";
import type { PickedFile } from "@/bridge/channels";
import { chooseFile } from "./chooseFile";
import { handleRequest } from "./handleRequest";
import { saveFile } from "./saveFile";

const EXT_MIME: Record<string, string> = {
  ".pdf": "application/pdf",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".gif": "image/gif",
  ".doc": "application/msword",
  ".docx": "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
  ".xls": "application/vnd.ms-excel",
  ".xlsx": "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
  ".txt": "text/plain",
  ".zip": "application/zip",
};

async function pickFile(): Promise<PickedFile | null> {
  const path = await chooseFile({ title: "Attach file" });
  if (!path) return null;
  return {
    fileName: basename(path),
    mimeType: EXT_MIME[extname(path).toLowerCase()] ?? "application/octet-stream",
    base64Data: await readFile(path, "base64"),
  };
}

export function registerPickFileIpc(): void {
  handleRequest("dialog:pickFile", pickFile, null);
  handleRequest(
    "dialog:saveFile",
    ({ suggestedName, base64Data }) =>
      saveFile({ title: "Save file", suggestedName, createContent: () => Buffer.from(base64Data, "base64") }),
    false,
  );
}
