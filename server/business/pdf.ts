import { once } from "node:events";
import { Worker } from "node:worker_threads";
import { Refusal, refuseField } from "@server/store/refusal";
import { pictureIn, tooManyPixels } from "@/rules/files/pictures";

/**
 * What a page is made of, in the words of the library that draws it. Its fonts are "Sans" and "Serif", both also bold
 * and in italics; other scripts find their faces by themselves. Words longer than `longestWord` may break, and
 * all that are wider than their line.
 */
export type PdfContent = string | number | { readonly [property: string]: unknown } | readonly PdfContent[];

/**
 * A `header` and a `footer` stand on each page, and the margins grow with them. They take a `pageSize` in points and four
 * `pageMargins`.
 */
export interface PdfDocument {
  content: PdfContent;
  /** Stands on one page, and not alone: the last lines or rows of the content go along with it. */
  ending?: readonly PdfContent[];
  [property: string]: unknown;
}

const NO_ROOM =
  "This letterhead leaves the text no room on the page. Choose another one, or make its pictures less high.";

/** Each thread takes a core and some 100 MB. Who comes when all are busy waits behind one of them. */
const threads: Promise<unknown>[] = [Promise.resolve(), Promise.resolve()];
let drawn = 0;

/** The document's bytes. Others are answered while it is drawn. */
export function drawPdf(document: PdfDocument): Promise<Buffer> {
  const thread = drawn++ % threads.length;
  const drawing = threads[thread].then(() => draw(document));
  // Whoever asked for it learns of a failure; the next one doesn't care.
  threads[thread] = drawing.catch(() => {});
  return drawing;
}

async function draw(document: PdfDocument): Promise<Buffer> {
  const drawer = new Worker(new URL("./pdfDrawer.mjs", import.meta.url), { workerData: document });
  try {
    const [bytes] = (await once(drawer, "message")) as [Uint8Array | undefined];
    if (!bytes) throw new Refusal("validation_failed", NO_ROOM);
    return Buffer.from(bytes);
  } finally {
    void drawer.terminate();
  }
}

/** A picture as a document's `image`. Nothing comes of one that documents can't show, so they go without it. */
export function printedPicture(base64Data: string): string | undefined {
  const file = Buffer.from(base64Data, "base64");
  const picture = pictureIn(file);
  if (!picture || tooManyPixels(picture)) return undefined;
  const isPrinted = picture.kind === "jpeg" || (picture.kind === "png" && !isTorn(file));
  return isPrinted ? `data:image/${picture.kind};base64,${base64Data}` : undefined;
}

/**
 * The library draws two kinds of PNG in pieces, both with a transparent colour: those with so few colours that several
 * pixels share a byte, and others that load in several passes.
 */
function isTorn(png: Buffer): boolean {
  const [depth, colorType, , , passes] = png.subarray(24);
  return png.includes("tRNS") && (colorType === 3 ? depth < 8 : passes === 1);
}

/** Refuses a picture that would stop every document on which it stands. */
export async function checkPrinted(field: string, base64Data: string): Promise<void> {
  const picture = pictureIn(Buffer.from(base64Data, "base64"));
  const fault = picture && tooManyPixels(picture);
  if (fault) refuseField(field, fault);
  const image = printedPicture(base64Data);
  // The document holds nothing else that could fail.
  const isDrawn = image && (await drawPdf({ content: [{ image, fit: [100, 100] }] }).catch(() => false));
  if (!isDrawn)
    refuseField(field, "This picture can't be printed. Save it as a JPEG file and choose that one.");
}
