import type { ReportBlock } from "@/contract/secretarialReportPdf";
import { CELL_PADDING_PT, fitColumns, LETTER_WIDTH_RATIO } from "@/rules/secretarial/documents/fitColumns";
import type { PdfContent } from "./pdf";

type ReportBlockOf<Kind> = Extract<ReportBlock, { kind: Kind }>;
type TextBlock = Exclude<ReportBlock, { kind: "letterhead" }>;

/** Converts the blocks of a document or report to page content, one item per block. */
export const blocksToPdfContent = (
  blocks: readonly TextBlock[],
  textWidth: number,
  isDocument: boolean,
): PdfContent[] =>
  blocks.map((block, index) => {
    // This heading is the first row of the table below instead, so that it can't end a page alone.
    if (findTableHeading(blocks[index + 1], block)) return [];
    return blockToPdfContent(block, textWidth, isDocument, findTableHeading(block, blocks[index - 1]));
  });

/** The PDF's serif font is larger than the one in Word files. At 90% of the size, a text takes as many lines. */
export const serifFontSize = (points: number) => points * 0.9;

const headingContent = (text: string) => ({ text, fontSize: 10.5, bold: true, margin: [0, 14, 0, 4] });

/** The heading above a table: a heading block in a report, a paragraph in a document. Undefined if there is none. */
function findTableHeading(block: TextBlock | undefined, previousBlock: TextBlock | undefined) {
  if (block?.kind !== "kv" && block?.kind !== "table") return undefined;
  if (previousBlock?.kind === "heading") return headingContent(previousBlock.text);
  const isLine =
    previousBlock?.kind === "para" &&
    previousBlock.runs.length > 0 &&
    !previousBlock.bullet &&
    !previousBlock.border;
  return isLine
    ? { ...paragraphText(previousBlock), fontSize: serifFontSize(11), margin: [0, 0, 0, 2] }
    : undefined;
}
type Heading = ReturnType<typeof findTableHeading>;

/** The heading as the first row of its table, so that it is repeated on every page. */
function headingRow(heading: Heading, columns: number, left = 0) {
  if (!heading) return [];
  const [, ...margin] = heading.margin;
  const look = { margin: [left, ...margin], border: [false, false, false, false] };
  return [[{ ...heading, ...look, colSpan: columns }, ...Array.from({ length: columns - 1 }, () => "")]];
}

function blockToPdfContent(
  block: TextBlock,
  textWidth: number,
  isDocument: boolean,
  heading: Heading,
): PdfContent {
  switch (block.kind) {
    case "heading":
      return headingContent(block.text);
    case "text":
      return { text: block.text, alignment: block.align ?? "left", margin: [0, 0, 0, 4] };
    case "kv":
      if (block.rows.length === 0) return heading ?? [];
      return {
        layout: "noBorders",
        table: {
          widths: ["auto", "*"],
          headerRows: heading ? 1 : 0,
          keepWithHeaderRows: 1,
          dontBreakRows: true,
          body: [
            ...headingRow(heading, 2),
            ...block.rows.map(([label, value]) => [{ text: label, bold: true }, value]),
          ],
        },
      };
    case "para":
      return paragraphContent(block, textWidth);
    case "table":
      return tableContent(block, textWidth, isDocument, heading);
  }
}

const paragraphText = ({ runs, align }: ReportBlockOf<"para">) => ({
  // An empty paragraph is a blank line.
  text: runs.some(({ t }) => t)
    ? runs.map(({ t, b, i, u }) => ({
        text: t,
        bold: b === true,
        italics: i === true,
        ...(u && { decoration: "underline" }),
      }))
    : "\u00a0",
  alignment: align ?? "justify",
});

function paragraphContent(block: ReportBlockOf<"para">, textWidth: number): PdfContent {
  const { border, bullet } = block;
  const text = paragraphText(block);
  if (bullet) return { ul: [text], margin: [18, 0, 0, 0] };
  if (!border) return text;
  const rule = { type: "line", x1: 0, y1: 0, x2: textWidth, y2: 0, lineWidth: 1.5 };
  return { stack: [text, { canvas: [rule], margin: [0, 1, 0, 0] }] };
}

/** If numbers are too long for their columns, the whole table gets a smaller font. */
function tableContent(
  { columns, rows, foot, empty }: ReportBlockOf<"table">,
  textWidth: number,
  isDocument: boolean,
  heading: Heading,
): PdfContent {
  const lines = [columns.map(({ h }) => h), ...rows, ...(foot ? [foot] : [])];
  const { widths, fontSize } = fitColumns(columns, lines, textWidth, isDocument ? 9 : 8);
  const cells = (line: readonly string[], look = {}) =>
    columns.map(({ num, center }, column) => ({
      text: line[column] ?? "",
      alignment: num ? "right" : center ? "center" : "left",
      maxWordLength: Math.max(
        2,
        Math.floor((widths[column] - CELL_PADDING_PT) / (fontSize * LETTER_WIDTH_RATIO) + 0.01),
      ),
      ...look,
    }));
  const head = isDocument ? { bold: true } : { bold: true, fillColor: "#eef2f9" };
  const emptyRow = empty
    ? [[{ text: empty, colSpan: columns.length }, ...columns.slice(1).map(() => "")]]
    : [];
  return {
    fontSize,
    layout: isDocument ? "grid" : "lines",
    margin: [0, 4, 0, 4],
    table: {
      headerRows: heading ? 2 : 1,
      keepWithHeaderRows: 1,
      dontBreakRows: true,
      widths: widths.map((width) => `${(width / textWidth) * 100}%`),
      body: [
        ...headingRow(heading, columns.length, -4),
        cells(
          columns.map(({ h }) => h),
          head,
        ),
        ...(rows.length ? rows.map((row) => cells(row)) : emptyRow),
        ...(foot ? [cells(foot, { bold: true })] : []),
      ],
    },
  };
}
