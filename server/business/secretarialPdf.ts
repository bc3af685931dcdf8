import type { Input } from "@/contract/registry";
import type { ImageBox } from "@/contract/secretarialLetterheads";
import type { ReportBlock } from "@/contract/secretarialReportPdf";
import { pictureIn } from "@/rules/files/pictures";
import { lastSaid } from "@/rules/secretarial/documents/blocks";
import { boxEnd, fitBox, letterheadNamePt } from "@/rules/secretarial/documents/page";
import { checkPrinted, drawPdf, type PdfContent, type Waiting } from "./pdf";
import { reportBlocks, serif } from "./secretarialPdfBlocks";

type Letterhead = Extract<ReportBlock, { kind: "letterhead" }>;

const A4 = [595.28, 841.89];
const MM = A4[0] / 210;
/** From the page's edge to the letterhead. */
const EDGE_MM = 10;

/** A document on its company's letterhead, or a report from its registers. */
export async function secretarialPdf(
  firmId: string,
  { title, subtitle, style, landscape = false, blocks }: Input<"secretarial.reportPdf">,
): Promise<Buffer> {
  const waiting = { behind: "reports", whose: firmId } as const;
  const isDocument = style === "document";
  const [width, height] = landscape ? A4.toReversed() : A4;
  const side = (isDocument ? 20 : 14) * MM;
  const textWidth = width - 2 * side;
  const letterhead = blocks.find((block) => block.kind === "letterhead");
  const text = blocks.filter((block) => block.kind !== "letterhead");
  const end = isDocument ? lastSaid(text) + 1 : text.length;
  const drawn = reportBlocks(text, textWidth, isDocument);
  return drawPdf(
    {
      info: { title: title ?? letterhead?.name },
      pageSize: { width, height },
      pageMargins: [side, side, side, side],
      // Documents have no page numbers.
      ...(isDocument && { footer: undefined }),
      ...(letterhead && (await onEachPage(letterhead, waiting, side, textWidth, landscape))),
      content: [
        ...(title ? [{ text: title, fontSize: 14, bold: true }] : []),
        ...(subtitle ? [{ text: subtitle, margin: [0, 2, 0, 0] }] : []),
        ...drawn.slice(0, end),
      ],
      ending: drawn.slice(end),
      defaultStyle: isDocument ? { font: "Serif", fontSize: serif(11) } : { font: "Sans", fontSize: 8.5 },
    },
    waiting,
  );
}

/** What a letterhead puts at the head and the foot of each page, and the least that the text keeps off them. */
async function onEachPage(
  letterhead: Letterhead,
  waiting: Waiting,
  side: number,
  textWidth: number,
  landscape: boolean,
) {
  const { name, former, lines, layout = "center", headerImage, footerImage } = letterhead;
  const headerBox = headerImage && letterhead.headerBox;
  const footerBox = footerImage && letterhead.footerBox;
  const small = (text: string, points: number) => ({ text, fontSize: serif(points) });
  const rule = (lineWidth: number, margin: number[]): PdfContent => ({
    canvas: [{ type: "line", x1: 0, y1: 0, x2: textWidth, y2: 0, lineWidth }],
    margin,
  });
  const edge = EDGE_MM * MM;

  const header = headerImage
    ? await picture("headerImage", headerImage, headerBox || textWidth, waiting)
    : {
        alignment: layout === "left" ? "left" : "center",
        margin: [side, edge, side, 14],
        stack: [
          { text: name.toUpperCase(), bold: true, fontSize: serif(letterheadNamePt(name, landscape)) },
          ...(former ? [{ ...small(`(Formerly known as ${former})`, 9), italics: true }] : []),
          ...(layout === "footer" ? [] : lines.map((line) => small(line, 9))),
          rule(1, [0, 6, 0, 0]),
        ],
      };
  const footLines = {
    alignment: "center",
    margin: [side, 14, side, edge],
    stack: [rule(0.75, [0, 0, 0, 4]), ...lines.map((line) => small(line, 8))],
  };
  const footer = footerImage
    ? await picture("footerImage", footerImage, footerBox || textWidth, waiting)
    : layout === "footer" && lines.length > 0
      ? footLines
      : undefined;
  // Placed pictures say themselves where the text begins and ends.
  return { header, footer, pageMargins: [side, headerBox ? 0 : 30 * MM, side, footerBox ? 0 : 20 * MM] };
}

/** A letterhead's picture: at its place, or as wide as the text. */
async function picture(
  field: "headerImage" | "footerImage",
  image: string,
  place: ImageBox | number,
  waiting: Waiting,
): Promise<PdfContent> {
  const base64Data = image.slice(image.indexOf(",") + 1);
  await checkPrinted(field, base64Data, waiting);
  const { width, height } = pictureIn(Buffer.from(base64Data, "base64")) ?? { width: 1, height: 1 };
  const aspect = height / width;
  const box = typeof place === "number" ? banner(place / MM, aspect) : place;
  const { x, y, w, h } = fitBox(box, aspect);
  const towardsText = (boxEnd(box) - y - h) * MM;
  const margin =
    field === "headerImage" ? [x * MM, y * MM, 0, towardsText] : [x * MM, towardsText, 0, y * MM];
  return { image, fit: [w * MM, h * MM], margin };
}

const banner = (w: number, aspect: number): ImageBox => ({ x: 20, y: EDGE_MM, w, h: w * aspect });
