import type { Input } from "@/contract/registry";
import type { DocBlock } from "@/rules/secretarial/documents/blocks";
import type { ResolvedLetterhead } from "@/rules/secretarial/documents/letterheads";
import { blocksToPdfInput } from "@/rules/secretarial/documents/pdfRequest";
import { createSecretarialPdf } from "@/ui/data/secretarial";
import type { blocksToDocxBase64 } from "./docx";

// The user chooses where the file is saved. All functions that save a file return false if the user cancels.

type SaveDocument = (
  blocks: readonly DocBlock[],
  letterhead: ResolvedLetterhead | undefined,
  fileName: string,
  landscape?: boolean,
) => Promise<boolean>;

export const saveWord: SaveDocument = async (blocks, letterhead, suggestedName, landscape) => {
  const base64Data = await createDocx(blocks, letterhead, landscape);
  return window.api.saveFile({ suggestedName, base64Data });
};

/** Creates the file in a web worker, because a list with thousands of rows would block the window. */
async function createDocx(...document: Parameters<typeof blocksToDocxBase64>): Promise<string> {
  const worker = new Worker(new URL("./docxWorker.ts", import.meta.url), { type: "module" });
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = ({ message }) => reject(new Error(message));
      worker.postMessage(document);
    });
  } finally {
    worker.terminate();
  }
}

export const savePdf: SaveDocument = (blocks, letterhead, fileName, landscape) =>
  downloadReportPdf(blocksToPdfInput(blocks, letterhead, landscape), fileName);

/** Creates a PDF file on the server, and saves it. */
export async function downloadReportPdf(
  report: Input<"secretarial.reportPdf">,
  suggestedName: string,
): Promise<boolean> {
  const base64Data = await createSecretarialPdf(report);
  return window.api.saveFile({ suggestedName, base64Data });
}
