import type { Input } from "@/contract/registry";
import type { ReportBlock } from "@/contract/secretarialReportPdf";
import { inr } from "@/rules/secretarial/common/textAndNumbers";
import type { DocBlock } from "./blocks";
import type { ResolvedLetterhead } from "./letterheads";

/** What the server prints in one table. */
export const MAX_TABLE_ROWS = 5000;

/** A text in pieces that the server takes, cut between the items of a list where it is one. */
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
      `The table has ${inr(rows.length)} rows, and a PDF file takes ${inr(MAX_TABLE_ROWS)}. "Download Word" has them all.`,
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

/** A document as the server prints it. */
export const blocksToPdfInput = (
  blocks: readonly DocBlock[],
  letterhead?: ResolvedLetterhead,
  landscape = false,
): Input<"secretarial.reportPdf"> => ({
  style: "document",
  landscape,
  blocks: [...(letterhead ? [toLetterheadBlock(letterhead)] : []), ...blocks.map(toReportBlock)],
});
