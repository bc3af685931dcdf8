import type { ReportBlock } from "@/contract/secretarialReportPdf";
import { CELL_PADDING, fitColumns, LETTER_WIDTH } from "@/rules/secretarial/documents/columns";
import type { PdfContent } from "./pdf";

type Block<Kind> = Extract<ReportBlock, { kind: Kind }>;
type TextBlock = Exclude<ReportBlock, { kind: "letterhead" }>;

/** The blocks of a document or report, one by one, in the words of the library that draws them. */
export const reportBlocks = (
  blocks: readonly TextBlock[],
  textWidth: number,
  isDocument: boolean,
): PdfContent[] =>
  blocks.map((block, index) => {
    const [before, after] = [blocks[index - 1], blocks[index + 1]];
    // Alone at a page's foot it would head nothing.
    if (block.kind === "heading" && (after?.kind === "kv" || after?.kind === "table")) return [];
    return reportBlock(block, textWidth, isDocument, before?.kind === "heading" ? before.text : undefined);
  });

const headingOf = (text: string, left = 0) => ({
  text,
  fontSize: 10.5,
  bold: true,
  margin: [left, 14, 0, 4],
});
/** A heading as the first row of what it heads, which it then stands above on each page. */
const headingRow = (text: string | undefined, columns: number, left?: number) =>
  text === undefined
    ? []
    : [[{ ...headingOf(text, left), colSpan: columns }, ...Array.from({ length: columns - 1 }, () => "")]];

function reportBlock(
  block: TextBlock,
  textWidth: number,
  isDocument: boolean,
  heading: string | undefined,
): PdfContent {
  switch (block.kind) {
    case "heading":
      return headingOf(block.text);
    case "text":
      return { text: block.text, alignment: block.align ?? "left", margin: [0, 0, 0, 4] };
    case "kv":
      return {
        layout: "noBorders",
        table: {
          widths: ["auto", "*"],
          headerRows: heading === undefined ? 0 : 1,
          keepWithHeaderRows: 1,
          body: [
            ...headingRow(heading, 2),
            ...block.rows.map(([label, value]) => [{ text: label, bold: true }, value]),
          ],
        },
      };
    case "para":
      return paragraph(block, textWidth);
    case "table":
      return tableOf(block, textWidth, isDocument, heading);
  }
}

function paragraph({ runs, align, border, bullet }: Block<"para">, textWidth: number): PdfContent {
  const text = {
    // An empty one is a blank line.
    text: runs.some(({ t }) => t)
      ? runs.map(({ t, b, i, u }) => ({
          text: t,
          bold: b === true,
          italics: i === true,
          ...(u && { decoration: "underline" }),
        }))
      : "\u00a0",
    alignment: align ?? "justify",
  };
  if (bullet) return { ul: [text], margin: [18, 0, 0, 0] };
  if (!border) return text;
  const rule = { type: "line", x1: 0, y1: 0, x2: textWidth, y2: 0, lineWidth: 1.5 };
  return { stack: [text, { canvas: [rule], margin: [0, 1, 0, 0] }] };
}

/** Its head stands on each page. Where numbers are too long for their columns, all of it is set smaller. */
function tableOf(
  { columns, rows, foot, empty }: Block<"table">,
  textWidth: number,
  isDocument: boolean,
  heading: string | undefined,
): PdfContent {
  const lines = [columns.map(({ h }) => h), ...rows, ...(foot ? [foot] : [])];
  const { widths, fontSize } = fitColumns(columns, lines, textWidth, isDocument ? 9 : 8);
  const cells = (line: readonly string[], look = {}) =>
    columns.map(({ num, center }, column) => ({
      text: line[column] ?? "",
      alignment: num ? "right" : center ? "center" : "left",
      longestWord: Math.max(
        1,
        Math.floor((widths[column] - CELL_PADDING) / (fontSize * LETTER_WIDTH) + 0.01),
      ),
      ...look,
    }));
  const head = isDocument ? { bold: true } : { bold: true, fillColor: "#eef2f9" };
  const nothing = empty
    ? [[{ text: empty, colSpan: columns.length }, ...columns.slice(1).map(() => "")]]
    : [];
  return {
    fontSize,
    ...(!isDocument && { layout: "lines" }),
    margin: [0, 4, 0, 4],
    table: {
      headerRows: heading === undefined ? 1 : 2,
      keepWithHeaderRows: 1,
      dontBreakRows: true,
      widths: widths.map((width) => `${(width / textWidth) * 100}%`),
      body: [
        ...headingRow(heading, columns.length, -4),
        cells(
          columns.map(({ h }) => h),
          head,
        ),
        ...(rows.length ? rows.map((row) => cells(row)) : nothing),
        ...(foot ? [cells(foot, { bold: true })] : []),
      ],
    },
  };
}
