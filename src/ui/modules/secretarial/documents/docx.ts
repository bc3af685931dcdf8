import {
  AlignmentType,
  BorderStyle,
  Document,
  Footer,
  Header,
  HorizontalPositionRelativeFrom,
  ImageRun,
  type IParagraphOptions,
  Packer,
  PageOrientation,
  Paragraph,
  Table,
  TableCell,
  TableLayoutType,
  TableRow,
  TextRun,
  TextWrappingType,
  VerticalPositionRelativeFrom,
  WidthType,
} from "docx";
import type { ImageBox } from "@/contract/secretarialLetterheads";
import {
  type DocBlock,
  lastBlockBeforeSignature,
  type TableBlock,
  upper,
} from "@/rules/secretarial/documents/blocks";
import { CELL_PADDING_PT, fitColumns } from "@/rules/secretarial/documents/fitColumns";
import {
  distanceToText,
  fitBox,
  letterheadNamePt,
  PAGE_MM,
} from "@/rules/secretarial/documents/letterheadGeometry";
import type { ResolvedLetterhead } from "@/rules/secretarial/documents/letterheads";
import { aspectOf, bytesOf } from "./pictures";

/** Named only: who opens the file has it, or the nearest face. */
const FONT = "Book Antiqua";
/** Twentieths of a point. */
const TWIPS_PER_MM = 56.7;
const TWIPS_PER_PIXEL = 15;
const TWIPS_PER_POINT = 20;
const PAGE = { width: 11906, height: 16838 };
const SIDE = 1134;
const textWidthOf = (landscape: boolean) => (landscape ? PAGE.height : PAGE.width) - 2 * SIDE;
/** The file counts lengths in these. */
const MM_EMU = 36_000;
const mmPx = (mm: number) => Math.round((mm * 96) / 25.4);

const ALIGN = {
  left: AlignmentType.LEFT,
  center: AlignmentType.CENTER,
  justify: AlignmentType.JUSTIFIED,
};
const CELL_ALIGN = { r: AlignmentType.RIGHT, c: AlignmentType.CENTER };

/** Widths in eighths of a point, as borders have them. */
const ruleOf = (points: number, space: number) => ({
  style: BorderStyle.SINGLE,
  color: "000000",
  size: points * 8,
  space,
});
/** Sizes in half points, as runs have them. */
const run = (text: string, points: number, look = {}) =>
  new TextRun({ text, font: FONT, size: points * 2, ...look });

/** A document as a Word file. */
export function blocksToDocxBase64(
  blocks: readonly DocBlock[],
  letterhead?: ResolvedLetterhead,
  landscape = false,
): Promise<string> {
  const { headerImage, headerBox, footerImage, footerBox } = letterhead ?? {};
  const textWidth = textWidthOf(landscape);
  const end = lastBlockBeforeSignature(blocks);
  const last = blocks[end];
  const body = blocks
    .slice(0, last?.kind === "table" ? end : undefined)
    .map((block, index) => toDocx(block, textWidth, index >= end || headsTable(blocks, index)));
  if (last?.kind === "table") body.push(toTable(last, textWidth, blocks.slice(end + 1)));
  const document = new Document({
    // A line that somebody ended isn't stretched to the full width.
    compatibility: { doNotExpandShiftReturn: true },
    styles: { default: { document: { run: { font: FONT, size: 22 } } } },
    sections: [
      {
        properties: {
          page: {
            // The writer turns it by itself.
            size: {
              ...PAGE,
              orientation: landscape ? PageOrientation.LANDSCAPE : PageOrientation.PORTRAIT,
            },
            margin: {
              top: headerImage && headerBox ? Math.round(distanceToText(headerBox) * TWIPS_PER_MM) : 1700,
              bottom: footerImage && footerBox ? Math.round(distanceToText(footerBox) * TWIPS_PER_MM) : SIDE,
              left: SIDE,
              right: SIDE,
              header: 567,
            },
          },
        },
        ...(letterhead && letterheadParts(letterhead, landscape)),
        children: body.length ? body : [new Paragraph({})],
      },
    ],
  });
  return Packer.toBase64String(document);
}

/** Whether a block is a line right above a table. */
const headsTable = (blocks: readonly DocBlock[], index: number): boolean => {
  const block = blocks[index];
  return block.kind === "p" && block.runs.length > 0 && blocks[index + 1]?.kind === "table";
};

function toDocx(block: DocBlock, textWidth: number, keepNext = false): Paragraph | Table {
  if (block.kind === "table") return toTable(block, textWidth);
  const { runs, align = "justify", border, bullet } = block;
  return new Paragraph({
    alignment: ALIGN[align],
    keepNext,
    ...(bullet && { bullet: { level: 0 } }),
    ...(border && { border: { bottom: ruleOf(1.5, 1) } }),
    children: runs.flatMap(([text, { b, i, u, ph } = {}]) =>
      text.split("\n").map((line, index) =>
        run(line, 11, {
          bold: b,
          italics: i,
          ...(u && { underline: {} }),
          ...(ph && { highlight: "yellow" }),
          ...(index > 0 && { break: 1 }),
        }),
      ),
    ),
  });
}

/** So many of a table's rows stay with what ends the document; a short one stays whole. */
const ROWS_KEPT = 3;
const SHORT_TABLE = 5;
const NO_LINE = { style: BorderStyle.NIL };

/**
 * What ends the document stands in a last row without lines: rows keep together wherever the page ends, but not every
 * program keeps a long table's last ones with a paragraph.
 */
function toTable(
  { cols, rows, foot }: TableBlock,
  textWidth: number,
  ending: readonly DocBlock[] = [],
): Table {
  const heads = cols.map(({ h }) => h);
  const lines = [heads, ...rows, ...(foot ? [foot] : [])];
  const { widths, fontSize } = fitColumns(cols, lines, textWidth / TWIPS_PER_POINT, 10);
  const points = Math.floor(fontSize * 2) / 2;
  const padding = (CELL_PADDING_PT / 2) * TWIPS_PER_POINT;

  const row = (texts: readonly string[], index: number) => {
    const isKept = lines.length <= SHORT_TABLE || index >= lines.length - ROWS_KEPT;
    const keepNext = isKept && ending.length > 0;
    const bold = texts === heads || texts === foot;
    const cells = cols.map(({ a }, column) => {
      const alignment = a ? CELL_ALIGN[a] : AlignmentType.LEFT;
      const children = [run(texts[column] ?? "", points, { bold })];
      return new TableCell({ children: [new Paragraph({ alignment, keepNext, children })] });
    });
    return new TableRow({ tableHeader: texts === heads, cantSplit: true, children: cells });
  };
  const lastRow = () => {
    const cell = new TableCell({
      columnSpan: cols.length,
      borders: { left: NO_LINE, right: NO_LINE, bottom: NO_LINE },
      children: ending.map((block) => toDocx(block, textWidth)),
    });
    return new TableRow({ cantSplit: true, children: [cell] });
  };
  return new Table({
    layout: TableLayoutType.FIXED,
    columnWidths: widths.map((width) => Math.floor(width * TWIPS_PER_POINT)),
    width: { size: textWidth, type: WidthType.DXA },
    margins: { left: padding, right: padding },
    rows: [...lines.map(row), ...(ending.length > 0 ? [lastRow()] : [])],
  });
}

/** Keeps a letterhead that is higher than the margin off the text. */
const BELOW = { after: 160 };
const ABOVE = { before: 160 };

/** What a letterhead puts at the head and the foot of each page. */
function letterheadParts(letterhead: ResolvedLetterhead, landscape: boolean) {
  const {
    name,
    former,
    lines,
    layout = "center",
    headerImage,
    headerBox,
    footerImage,
    footerBox,
  } = letterhead;
  const pageHeight = landscape ? PAGE_MM.width : PAGE_MM.height;
  const textWidth = Math.round(textWidthOf(landscape) / TWIPS_PER_PIXEL);

  const lhPara = (line: TextRun, look: IParagraphOptions = {}) =>
    new Paragraph({ alignment: ALIGN[layout === "left" ? "left" : "center"], ...look, children: [line] });
  const picture = (image: ImageRun, spacing: IParagraphOptions["spacing"]) =>
    new Paragraph({ alignment: AlignmentType.CENTER, spacing, children: [image] });

  const head = [
    run(upper(name), letterheadNamePt(name, landscape), { bold: true }),
    ...(former ? [run(`(Formerly known as ${former})`, 9, { italics: true })] : []),
    ...(layout === "footer" ? [] : lines.map((line) => run(line, 9))),
  ];
  const header = headerImage
    ? [picture(headerBox ? floatingRun(headerImage, headerBox) : bannerRun(headerImage, textWidth), BELOW)]
    : head.map((line, index) =>
        lhPara(
          line,
          index === head.length - 1 ? { border: { bottom: ruleOf(1, 6) }, spacing: BELOW } : undefined,
        ),
      );
  const inFooter = layout === "footer" ? lines : [];
  const footer = footerImage
    ? [
        picture(
          footerBox ? floatingRun(footerImage, footerBox, pageHeight) : bannerRun(footerImage, textWidth),
          ABOVE,
        ),
      ]
    : inFooter.map((line, index) =>
        lhPara(run(line, 8), index === 0 ? { border: { top: ruleOf(0.75, 4) }, spacing: ABOVE } : undefined),
      );
  return {
    headers: { default: new Header({ children: header }) },
    ...(footer.length && { footers: { default: new Footer({ children: footer }) } }),
  };
}

/** A picture for the file, and its height as a part of its width. */
function decoded(image: string) {
  const data = bytesOf(image.slice(image.indexOf(",") + 1));
  const type: "png" | "jpg" = image.startsWith("data:image/png") ? "png" : "jpg";
  return { file: { data, type }, aspect: aspectOf(data) };
}

/** A picture as wide as the text. */
function bannerRun(image: string, width: number): ImageRun {
  const { file, aspect } = decoded(image);
  return new ImageRun({ ...file, transformation: { width, height: Math.round(width * aspect) } });
}

/** A picture at its place on the page. A footer's is counted from the page's foot, and needs its height. */
function floatingRun(image: string, box: ImageBox, pageHeight?: number): ImageRun {
  const { file, aspect } = decoded(image);
  const { x, y, w, h } = fitBox(box, aspect);
  const top = pageHeight === undefined ? y : pageHeight - y - h;
  return new ImageRun({
    ...file,
    transformation: { width: mmPx(w), height: mmPx(h) },
    floating: {
      horizontalPosition: {
        relative: HorizontalPositionRelativeFrom.PAGE,
        offset: Math.round(x * MM_EMU),
      },
      verticalPosition: { relative: VerticalPositionRelativeFrom.PAGE, offset: Math.round(top * MM_EMU) },
      allowOverlap: true,
      wrap: { type: TextWrappingType.NONE },
    },
  });
}
