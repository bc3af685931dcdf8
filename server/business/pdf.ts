import { once } from "node:events";
import { Worker } from "node:worker_threads";
import { Queue } from "@server/door/queue";
import { Refusal, refuseField } from "@server/store/refusal";
import { DRAWING_MS } from "@/contract/timeLimit";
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

/** A register of 5,000 entries takes half of it. */
const MOST_MB = 1024;
const TOO_LONG = "This is too long: it couldn't be drawn within a minute. Print it in parts.";

/**
 * Each thread takes a core and some 100 MB. Invoices never wait behind reports, nor anybody's behind all that another asks
 * for. Reports may take a minute: one firm has one at a time.
 */
const queues = {
  invoices: new Queue({ together: 2, ofOne: 1 }),
  reports: new Queue({ together: 2, ofOne: 1 }),
};
/** Behind what a document waits, and with whose others it takes turns. */
export interface Waiting {
  behind: keyof typeof queues;
  whose: string;
}

/** The document's bytes. Others are answered while it is drawn. */
export async function drawPdf(document: PdfDocument, { behind, whose }: Waiting): Promise<Buffer> {
  const { turn, leave } = queues[behind].enter(whose);
  await turn;
  return draw(document).finally(leave);
}

async function draw(document: PdfDocument): Promise<Buffer> {
  const drawer = new Worker(new URL("./pdfDrawer.mjs", import.meta.url), {
    workerData: document,
    resourceLimits: { maxOldGenerationSizeMb: MOST_MB },
  });
  const signal = AbortSignal.timeout(DRAWING_MS);
  try {
    const [bytes] = (await once(drawer, "message", { signal })) as [Uint8Array | undefined];
    if (!bytes) throw new Refusal("validation_failed", NO_ROOM);
    return Buffer.from(bytes);
  } catch (error) {
    const isTooLong = signal.aborted || (error as { code?: string }).code === "ERR_WORKER_OUT_OF_MEMORY";
    throw isTooLong ? new Refusal("validation_failed", TOO_LONG) : error;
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
export async function checkPrinted(field: string, base64Data: string, waiting: Waiting): Promise<void> {
  const picture = pictureIn(Buffer.from(base64Data, "base64"));
  const fault = picture && tooManyPixels(picture);
  if (fault) refuseField(field, fault);
  const image = printedPicture(base64Data);
  // The document holds nothing else that could fail.
  const isDrawn =
    image && (await drawPdf({ content: [{ image, fit: [100, 100] }] }, waiting).catch(() => false));
  if (!isDrawn)
    refuseField(field, "This picture can't be printed. Save it as a JPEG file and choose that one.");
}
