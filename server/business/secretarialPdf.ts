import type { Input } from "@/contract/registry";
import type { ImageBox } from "@/contract/secretarialLetterheads";
import type { ReportBlock } from "@/contract/secretarialReportPdf";
import { readImageInfo } from "@/rules/files/images";
import { lastBlockBeforeSignature } from "@/rules/secretarial/documents/blocks";
import { distanceToText, fitBox, letterheadNamePt } from "@/rules/secretarial/documents/letterheadGeometry";
import { checkPrintable, drawPdf, type PdfContent, type QueuePlace } from "./pdf";
import { blocksToPdfContent, serifFontSize } from "./secretarialPdfBlocks";

type Letterhead = Extract<ReportBlock, { kind: "letterhead" }>;

const A4_POINTS = [595.28, 841.89];
const POINTS_PER_MM = A4_POINTS[0] / 210;
/** The distance between the edge of the page and the letterhead. */
const LETTERHEAD_EDGE_MM = 10;

/** Draws a company's document on its letterhead, or a report on its registers. */
export async function drawSecretarialPdf(
  firmId: string,
  { title, subtitle, style, landscape = false, blocks }: Input<"secretarial.reportPdf">,
): Promise<Buffer> {
  const queuePlace = { queue: "reports", requesterId: firmId } as const;
  const isDocument = style === "document";
  const [width, height] = landscape ? A4_POINTS.toReversed() : A4_POINTS;
  const sideMargin = (isDocument ? 20 : 14) * POINTS_PER_MM;
  const textWidth = width - 2 * sideMargin;
  const letterhead = blocks.find((block) => block.kind === "letterhead");
  const text = blocks.filter((block) => block.kind !== "letterhead");
  const contentEnd = isDocument ? lastBlockBeforeSignature(text) + 1 : text.length;
  const pdfContent = blocksToPdfContent(text, textWidth, isDocument);
  return drawPdf(
    {
      info: { title: title ?? letterhead?.name },
      pageSize: { width, height },
      pageMargins: [sideMargin, sideMargin, sideMargin, sideMargin],
      // Only reports have page numbers.
      ...(isDocument && { footer: undefined }),
      ...(letterhead &&
        (await letterheadOnEveryPage(letterhead, queuePlace, sideMargin, textWidth, landscape))),
      content: [
        ...(title ? [{ text: title, fontSize: 14, bold: true }] : []),
        ...(subtitle ? [{ text: subtitle, margin: [0, 2, 0, 0] }] : []),
        ...pdfContent.slice(0, contentEnd),
      ],
      ending: pdfContent.slice(contentEnd),
      defaultStyle: isDocument
        ? { font: "Serif", fontSize: serifFontSize(11) }
        : { font: "Sans", fontSize: 8.5 },
    },
    queuePlace,
  );
}

/** The letterhead as header and footer of every page, and the page margins that it needs at least. */
async function letterheadOnEveryPage(
  letterhead: Letterhead,
  queuePlace: QueuePlace,
  sideMargin: number,
  textWidth: number,
  landscape: boolean,
) {
  const { name, former, lines, layout = "center", headerImage, footerImage } = letterhead;
  const headerBox = headerImage && letterhead.headerBox;
  const footerBox = footerImage && letterhead.footerBox;
  const small = (text: string, points: number) => ({ text, fontSize: serifFontSize(points) });
  const horizontalLine = (lineWidth: number, margin: number[]): PdfContent => ({
    canvas: [{ type: "line", x1: 0, y1: 0, x2: textWidth, y2: 0, lineWidth }],
    margin,
  });
  const edgePoints = LETTERHEAD_EDGE_MM * POINTS_PER_MM;

  const header = headerImage
    ? await letterheadPicture("headerImage", headerImage, headerBox || textWidth, queuePlace)
    : {
        alignment: layout === "left" ? "left" : "center",
        margin: [sideMargin, edgePoints, sideMargin, 14],
        stack: [
          {
            text: name.toUpperCase(),
            bold: true,
            fontSize: serifFontSize(letterheadNamePt(name, landscape)),
          },
          ...(former ? [{ ...small(`(Formerly known as ${former})`, 9), italics: true }] : []),
          ...(layout === "footer" ? [] : lines.map((line) => small(line, 9))),
          horizontalLine(1, [0, 6, 0, 0]),
        ],
      };
  const footLines = {
    alignment: "center",
    margin: [sideMargin, 14, sideMargin, edgePoints],
    stack: [horizontalLine(0.75, [0, 0, 0, 4]), ...lines.map((line) => small(line, 8))],
  };
  const footer = footerImage
    ? await letterheadPicture("footerImage", footerImage, footerBox || textWidth, queuePlace)
    : layout === "footer" && lines.length > 0
      ? footLines
      : undefined;
  // A picture with a box of its own already determines where the text starts or ends.
  return {
    header,
    footer,
    pageMargins: [
      sideMargin,
      headerBox ? 0 : 30 * POINTS_PER_MM,
      sideMargin,
      footerBox ? 0 : 20 * POINTS_PER_MM,
    ],
  };
}

/** `boxOrWidth` is the picture's box in millimetres, or a width in points for a picture across the page. */
async function letterheadPicture(
  field: "headerImage" | "footerImage",
  image: string,
  boxOrWidth: ImageBox | number,
  queuePlace: QueuePlace,
): Promise<PdfContent> {
  const base64Data = image.slice(image.indexOf(",") + 1);
  await checkPrintable(field, base64Data, queuePlace);
  const { width, height } = readImageInfo(Buffer.from(base64Data, "base64")) ?? { width: 1, height: 1 };
  const aspect = height / width;
  const box = typeof boxOrWidth === "number" ? fullWidthBox(boxOrWidth / POINTS_PER_MM, aspect) : boxOrWidth;
  const { x, y, w, h } = fitBox(box, aspect);
  const gapToText = (distanceToText(box) - y - h) * POINTS_PER_MM;
  const margin =
    field === "headerImage"
      ? [x * POINTS_PER_MM, y * POINTS_PER_MM, 0, gapToText]
      : [x * POINTS_PER_MM, gapToText, 0, y * POINTS_PER_MM];
  return { image, fit: [w * POINTS_PER_MM, h * POINTS_PER_MM], margin };
}

const fullWidthBox = (w: number, aspect: number): ImageBox => ({
  x: 20,
  y: LETTERHEAD_EDGE_MM,
  w,
  h: w * aspect,
});
