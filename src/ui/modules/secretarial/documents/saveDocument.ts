import type { Input } from "@/contract/registry";
import type { DocBlock } from "@/rules/secretarial/documents/blocks";
import type { ResolvedLetterhead } from "@/rules/secretarial/documents/letterheads";
import { blocksToPdfInput } from "@/rules/secretarial/documents/pdfRequest";
import { drawSecretarialPdf } from "@/ui/data/secretarial";

// Each answers whether a file was saved: the user may close the dialog that asks where.

type SaveDocument = (
  blocks: readonly DocBlock[],
  letterhead: ResolvedLetterhead | undefined,
  fileName: string,
  landscape?: boolean,
) => Promise<boolean>;

export const saveWord: SaveDocument = async (blocks, letterhead, suggestedName, landscape) => {
  const { blocksToDocxBase64 } = await import("./docx");
  const base64Data = await blocksToDocxBase64(blocks, letterhead, landscape);
  return window.api.saveFile({ suggestedName, base64Data });
};

export const savePdf: SaveDocument = (blocks, letterhead, fileName, landscape) =>
  downloadReportPdf(blocksToPdfInput(blocks, letterhead, landscape), fileName);

/** A report that says by itself what stands in it. */
export async function downloadReportPdf(
  report: Input<"secretarial.reportPdf">,
  suggestedName: string,
): Promise<boolean> {
  const base64Data = await drawSecretarialPdf(report);
  return window.api.saveFile({ suggestedName, base64Data });
}
