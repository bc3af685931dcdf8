import { once } from "node:events";
import { Worker } from "node:worker_threads";
import { FairQueue } from "@server/api/fairQueue";
import { Refusal, refuseField } from "@server/store/refusal";
import { PDF_TIME_LIMIT_MS } from "@/contract/timeLimit";
import { imageSizeError, readImageInfo } from "@/rules/files/images";

/**
 * Page content in the format of the library pdfmake. The fonts are "Sans" and "Serif"; other scripts get their own font
 * automatically. Words with more letters than `maxWordLength` may break.
 */
export type PdfContent = string | number | { readonly [property: string]: unknown } | readonly PdfContent[];

/**
 * A `header` and a `footer` appear on every page, and the page margins grow to fit them. Both need `pageSize` and four
 * `pageMargins`, in points.
 */
export interface PdfDocument {
  content: PdfContent;
  /** Content such as the signatures, which stays together on one page with the last lines or rows of `content`. */
  ending?: readonly PdfContent[];
  [property: string]: unknown;
}

const NO_ROOM_MESSAGE =
  "This letterhead leaves no room for the text on the page. Choose another letterhead, or reduce the height of its images.";

/** A register of 5,000 entries needs half of this. */
const MAX_MEMORY_MB = 1024;
const TOO_LONG_MESSAGE = "This is too long for one PDF file. Create several shorter files instead.";

/**
 * Invoices and reports have separate queues, because a report may take a minute. Each drawing thread needs a processor
 * core and about 100 MB.
 */
const queues = {
  invoices: new FairQueue({ total: 2, perRequester: 1 }),
  reports: new FairQueue({ total: 2, perRequester: 1 }),
};
/**
 * Where a document waits to be drawn. Within a queue, documents with the same `requesterId` (a user's or firm's id) are
 * drawn one after another.
 */
export interface QueuePlace {
  queue: keyof typeof queues;
  requesterId: string;
}

/** Draws a document in a thread of its own, so that the server can answer other requests meanwhile. */
export async function drawPdf(document: PdfDocument, { queue, requesterId }: QueuePlace): Promise<Buffer> {
  const { turn, leave } = queues[queue].enter(requesterId);
  await turn;
  return drawInWorker(document).finally(leave);
}

async function drawInWorker(document: PdfDocument): Promise<Buffer> {
  const drawer = new Worker(new URL("./pdfDrawer.mjs", import.meta.url), {
    workerData: document,
    resourceLimits: { maxOldGenerationSizeMb: MAX_MEMORY_MB },
  });
  const signal = AbortSignal.timeout(PDF_TIME_LIMIT_MS);
  try {
    const [bytes] = (await once(drawer, "message", { signal })) as [Uint8Array | undefined];
    if (!bytes) throw new Refusal("validation_failed", NO_ROOM_MESSAGE);
    return Buffer.from(bytes);
  } catch (error) {
    const isTooLong = signal.aborted || (error as { code?: string }).code === "ERR_WORKER_OUT_OF_MEMORY";
    throw isTooLong ? new Refusal("validation_failed", TOO_LONG_MESSAGE) : error;
  } finally {
    void drawer.terminate();
  }
}

/** A data URL for the `image` of a document. Undefined if the picture can't be printed. */
export function toPrintableImage(base64Data: string): string | undefined {
  const file = Buffer.from(base64Data, "base64");
  const picture = readImageInfo(file);
  if (!picture || imageSizeError(picture)) return undefined;
  const isPrinted = picture.kind === "jpeg" || (picture.kind === "png" && !isGarbledByPdfmake(file));
  return isPrinted ? `data:image/${picture.kind};base64,${base64Data}` : undefined;
}

/**
 * pdfmake garbles PNG files with a transparent colour if their palette has less than 8 bits per pixel, or if they have
 * no palette and are interlaced.
 */
function isGarbledByPdfmake(png: Buffer): boolean {
  const [depth, colorType, , , passes] = png.subarray(24);
  return png.includes("tRNS") && (colorType === 3 ? depth < 8 : passes === 1);
}

/** Refuses a picture that can't be printed, because every document that contains it would fail. */
export async function checkPrintable(
  field: string,
  base64Data: string,
  queuePlace: QueuePlace,
): Promise<void> {
  const picture = readImageInfo(Buffer.from(base64Data, "base64"));
  const sizeError = picture && imageSizeError(picture);
  if (sizeError) refuseField(field, sizeError);
  const image = toPrintableImage(base64Data);
  // The test document contains only this picture, so any error comes from the picture.
  const isDrawn =
    image && (await drawPdf({ content: [{ image, fit: [100, 100] }] }, queuePlace).catch(() => false));
  if (!isDrawn)
    refuseField(field, "This image can't be printed. Save it as a JPEG file, and choose that file.");
}
