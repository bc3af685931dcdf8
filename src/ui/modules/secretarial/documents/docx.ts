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
import { decodeBase64, imageAspect } from "./images";

/** The font isn't part of the file. Computers without it show a similar one. */
const FONT = "Book Antiqua";
/** Word files contain most lengths in twips. A twip is a twentieth of a point. */
const TWIPS_PER_MM = 56.7;
const TWIPS_PER_PIXEL = 15;
const TWIPS_PER_POINT = 20;
const PAGE_TWIPS = { width: 11906, height: 16838 };
const SIDE_MARGIN_TWIPS = 1134;
const getTextWidth = (landscape: boolean) =>
  (landscape ? PAGE_TWIPS.height : PAGE_TWIPS.width) - 2 * SIDE_MARGIN_TWIPS;
/** The positions of images are in EMU (English Metric Units). */
const EMU_PER_MM = 36_000;
const mmToPixels = (mm: number) => Math.round((mm * 96) / 25.4);

const ALIGN = {
  left: AlignmentType.LEFT,
  center: AlignmentType.CENTER,
  justify: AlignmentType.JUSTIFIED,
};
const CELL_ALIGN = { r: AlignmentType.RIGHT, c: AlignmentType.CENTER };

/** Word files contain the widths of borders in eighths of a point. */
const createBorder = (points: number, space: number) => ({
  style: BorderStyle.SINGLE,
  color: "000000",
  size: points * 8,
  space,
});
/** Word files contain font sizes in half points. */
const createRun = (text: string, points: number, formatting = {}) =>
  new TextRun({ text, font: FONT, size: points * 2, ...formatting });

/** Creates a Word file. */
export function blocksToDocxBase64(
  blocks: readonly DocBlock[],
  letterhead?: ResolvedLetterhead,
  landscape = false,
): Promise<string> {
  const { headerImage, headerBox, footerImage, footerBox } = letterhead ?? {};
  const textWidth = getTextWidth(landscape);
  const endIndex = lastBlockBeforeSignature(blocks);
  const endBlock = blocks[endIndex];
  const body = blocks
    .slice(0, endBlock?.kind === "table" ? endIndex : undefined)
    .map((block, index) => toDocx(block, textWidth, index >= endIndex || isLineAboveTable(blocks, index)));
  if (endBlock?.kind === "table") body.push(createTable(endBlock, textWidth, blocks.slice(endIndex + 1)));
  const document = new Document({
    // Without this option, Word stretches a justified line to the full width if it ends with a line break.
    compatibility: { doNotExpandShiftReturn: true },
    styles: { default: { document: { run: { font: FONT, size: 22 } } } },
    sections: [
      {
        properties: {
          page: {
            // The library exchanges width and height in landscape format.
            size: {
              ...PAGE_TWIPS,
              orientation: landscape ? PageOrientation.LANDSCAPE : PageOrientation.PORTRAIT,
            },
            margin: {
              top: headerImage && headerBox ? Math.round(distanceToText(headerBox) * TWIPS_PER_MM) : 1700,
              bottom:
                footerImage && footerBox
                  ? Math.round(distanceToText(footerBox) * TWIPS_PER_MM)
                  : SIDE_MARGIN_TWIPS,
              left: SIDE_MARGIN_TWIPS,
              right: SIDE_MARGIN_TWIPS,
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

/** Whether a block is a line directly above a table. Such a line stays on the same page as the table. */
const isLineAboveTable = (blocks: readonly DocBlock[], index: number): boolean => {
  const block = blocks[index];
  return block.kind === "p" && block.runs.length > 0 && blocks[index + 1]?.kind === "table";
};

function toDocx(block: DocBlock, textWidth: number, keepNext = false): Paragraph | Table {
  if (block.kind === "table") return createTable(block, textWidth);
  const { runs, align = "justify", border, bullet } = block;
  return new Paragraph({
    alignment: ALIGN[align],
    keepNext,
    ...(bullet && { bullet: { level: 0 } }),
    ...(border && { border: { bottom: createBorder(1.5, 1) } }),
    children: runs.flatMap(([text, { b, i, u, ph } = {}]) =>
      text.split("\n").map((line, index) =>
        createRun(line, 11, {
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

/** The number of a table's last rows that stay on the same page as the signature. */
const ROWS_WITH_SIGNATURE = 3;
/** A table with up to this number of rows stays on the signature's page as a whole. */
const MAX_SHORT_TABLE_ROWS = 5;
const NO_BORDER = { style: BorderStyle.NIL };

/**
 * Creates a table. If the document ends with it, the `signature` is in an additional row without borders. All programs
 * can keep rows together on one page, but some can't keep the last rows of a long table together with a paragraph.
 */
function createTable(
  { cols, rows, foot }: TableBlock,
  textWidth: number,
  signature: readonly DocBlock[] = [],
): Table {
  const headings = cols.map(({ h }) => h);
  const lines = [headings, ...rows, ...(foot ? [foot] : [])];
  const { widths, fontSize } = fitColumns(cols, lines, textWidth / TWIPS_PER_POINT, 10);
  const points = Math.floor(fontSize * 2) / 2;
  const padding = (CELL_PADDING_PT / 2) * TWIPS_PER_POINT;

  const createRow = (texts: readonly string[], index: number) => {
    const isWithSignature =
      lines.length <= MAX_SHORT_TABLE_ROWS || index >= lines.length - ROWS_WITH_SIGNATURE;
    const keepNext = isWithSignature && signature.length > 0;
    const bold = texts === headings || texts === foot;
    const cells = cols.map(({ a }, column) => {
      const alignment = a ? CELL_ALIGN[a] : AlignmentType.LEFT;
      const children = [createRun(texts[column] ?? "", points, { bold })];
      return new TableCell({ children: [new Paragraph({ alignment, keepNext, children })] });
    });
    return new TableRow({ tableHeader: texts === headings, cantSplit: true, children: cells });
  };
  const createSignatureRow = () => {
    const cell = new TableCell({
      columnSpan: cols.length,
      borders: { left: NO_BORDER, right: NO_BORDER, bottom: NO_BORDER },
      children: signature.map((block) => toDocx(block, textWidth)),
    });
    return new TableRow({ cantSplit: true, children: [cell] });
  };
  return new Table({
    layout: TableLayoutType.FIXED,
    columnWidths: widths.map((width) => Math.floor(width * TWIPS_PER_POINT)),
    width: { size: textWidth, type: WidthType.DXA },
    margins: { left: padding, right: padding },
    rows: [...lines.map(createRow), ...(signature.length > 0 ? [createSignatureRow()] : [])],
  });
}

/** The space between the letterhead and the text, if the letterhead is higher than the margin. */
const SPACE_BELOW = { after: 160 };
const SPACE_ABOVE = { before: 160 };

/** Creates the header and the footer that a letterhead adds to each page. */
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
  const textWidth = Math.round(getTextWidth(landscape) / TWIPS_PER_PIXEL);

  const lhPara = (line: TextRun, options: IParagraphOptions = {}) =>
    new Paragraph({ alignment: ALIGN[layout === "left" ? "left" : "center"], ...options, children: [line] });
  const createImageParagraph = (image: ImageRun, spacing: IParagraphOptions["spacing"]) =>
    new Paragraph({ alignment: AlignmentType.CENTER, spacing, children: [image] });

  const textLines = [
    createRun(upper(name), letterheadNamePt(name, landscape), { bold: true }),
    ...(former ? [createRun(`(Formerly known as ${former})`, 9, { italics: true })] : []),
    ...(layout === "footer" ? [] : lines.map((line) => createRun(line, 9))),
  ];
  const header = headerImage
    ? [
        createImageParagraph(
          headerBox ? floatingRun(headerImage, headerBox) : bannerRun(headerImage, textWidth),
          SPACE_BELOW,
        ),
      ]
    : textLines.map((line, index) =>
        lhPara(
          line,
          index === textLines.length - 1
            ? { border: { bottom: createBorder(1, 6) }, spacing: SPACE_BELOW }
            : undefined,
        ),
      );
  const footerLines = layout === "footer" ? lines : [];
  const footer = footerImage
    ? [
        createImageParagraph(
          footerBox ? floatingRun(footerImage, footerBox, pageHeight) : bannerRun(footerImage, textWidth),
          SPACE_ABOVE,
        ),
      ]
    : footerLines.map((line, index) =>
        lhPara(
          createRun(line, 8),
          index === 0 ? { border: { top: createBorder(0.75, 4) }, spacing: SPACE_ABOVE } : undefined,
        ),
      );
  return {
    headers: { default: new Header({ children: header }) },
    ...(footer.length && { footers: { default: new Footer({ children: footer }) } }),
  };
}

/** Returns an image as the library requires it, and its height divided by its width. */
function decodeImage(image: string) {
  const data = decodeBase64(image.slice(image.indexOf(",") + 1));
  const type: "png" | "jpg" = image.startsWith("data:image/png") ? "png" : "jpg";
  return { file: { data, type }, aspect: imageAspect(data) };
}

/** Creates an image that is as wide as the text. `width` is in pixels. */
function bannerRun(image: string, width: number): ImageRun {
  const { file, aspect } = decodeImage(image);
  return new ImageRun({ ...file, transformation: { width, height: Math.round(width * aspect) } });
}

/**
 * Creates an image at its position on the page. A footer's image needs `pageHeight`, because its position is measured
 * from the bottom.
 */
function floatingRun(image: string, box: ImageBox, pageHeight?: number): ImageRun {
  const { file, aspect } = decodeImage(image);
  const { x, y, w, h } = fitBox(box, aspect);
  const top = pageHeight === undefined ? y : pageHeight - y - h;
  return new ImageRun({
    ...file,
    transformation: { width: mmToPixels(w), height: mmToPixels(h) },
    floating: {
      horizontalPosition: {
        relative: HorizontalPositionRelativeFrom.PAGE,
        offset: Math.round(x * EMU_PER_MM),
      },
      verticalPosition: { relative: VerticalPositionRelativeFrom.PAGE, offset: Math.round(top * EMU_PER_MM) },
      allowOverlap: true,
      wrap: { type: TextWrappingType.NONE },
    },
  });
}
