import type { Input } from "@/contract/registry";
import type { DocBlock } from "@/rules/secretarial/documents/blocks";
import type { ResolvedLetterhead } from "@/rules/secretarial/documents/letterheads";
import { blocksToPdfInput } from "@/rules/secretarial/documents/pdfRequest";
import { createSecretarialPdf } from "@/ui/data/secretarial";
import type { blocksToDocxBase64 } from "./docx";

// Each answers whether a file was saved: the user may close the dialog that asks where.

type SaveDocument = (
  blocks: readonly DocBlock[],
  letterhead: ResolvedLetterhead | undefined,
  fileName: string,
  landscape?: boolean,
) => Promise<boolean>;

export const saveWord: SaveDocument = async (blocks, letterhead, suggestedName, landscape) => {
  const base64Data = await writeDocx(blocks, letterhead, landscape);
  return window.api.saveFile({ suggestedName, base64Data });
};

/** A list of thousands would stop the window, so it is written aside. */
async function writeDocx(...document: Parameters<typeof blocksToDocxBase64>): Promise<string> {
  const writer = new Worker(new URL("./docxWriter.ts", import.meta.url), { type: "module" });
  try {
    return await new Promise((resolve, reject) => {
      writer.onmessage = ({ data }) => resolve(data);
      writer.onerror = ({ message }) => reject(new Error(message));
      writer.postMessage(document);
    });
  } finally {
    writer.terminate();
  }
}

export const savePdf: SaveDocument = (blocks, letterhead, fileName, landscape) =>
  downloadReportPdf(blocksToPdfInput(blocks, letterhead, landscape), fileName);

/** A report that says by itself what stands in it. */
export async function downloadReportPdf(
  report: Input<"secretarial.reportPdf">,
  suggestedName: string,
): Promise<boolean> {
  const base64Data = await createSecretarialPdf(report);
  return window.api.saveFile({ suggestedName, base64Data });
}
