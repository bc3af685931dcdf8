import type { Input } from "@/contract/registry";
import type { ReportBlock } from "@/contract/secretarialReportPdf";
import { inr } from "@/rules/secretarial/common/textAndNumbers";
import type { DocBlock } from "./blocks";
import type { ResolvedLetterhead } from "./letterheads";

/** The maximum number of rows in a table of a PDF file. */
export const MAX_TABLE_ROWS = 5000;

/** Splits a text into pieces of up to 5,000 characters, the server's limit. If possible, it splits after "," or ";". */
export const splitLongText = (text: string): string[] =>
  text.match(/.{1,5000}(?<=[,;] |$)|.{1,5000}/gs) ?? [text];

function toReportBlock(block: DocBlock): ReportBlock {
  if (block.kind === "p") {
    const { runs, align, border, bullet } = block;
    const marked = runs.flatMap(([text, { b, i, u } = {}]) =>
      splitLongText(text).map((t) => ({ t, b, i, u })),
    );
    return { kind: "para", runs: marked, align, border, bullet };
  }
  const { cols, rows, foot } = block;
  if (rows.length > MAX_TABLE_ROWS) {
    throw new Error(
      `The table has ${inr(rows.length)} rows, but a PDF file can contain only ${inr(MAX_TABLE_ROWS)}. Use "Download Word" instead.`,
    );
  }
  return {
    kind: "table",
    columns: cols.map(({ h, w, a }) => ({ h, w, num: a === "r", center: a === "c" })),
    rows: rows.map((row) => [...row]),
    foot: foot && [...foot],
  };
}

const toLetterheadBlock = ({
  name,
  former,
  lines,
  layout,
  headerImage,
  footerImage,
  headerBox,
  footerBox,
}: ResolvedLetterhead): ReportBlock => ({
  kind: "letterhead",
  name,
  former: former || undefined,
  lines: [...lines],
  layout,
  headerImage,
  footerImage,
  headerBox: headerImage ? headerBox : undefined,
  footerBox: footerImage ? footerBox : undefined,
});

/** Converts a document to the input for the server, which creates the PDF file. */
export const blocksToPdfInput = (
  blocks: readonly DocBlock[],
  letterhead?: ResolvedLetterhead,
  landscape = false,
): Input<"secretarial.reportPdf"> => ({
  style: "document",
  landscape,
  blocks: [...(letterhead ? [toLetterheadBlock(letterhead)] : []), ...blocks.map(toReportBlock)],
});
