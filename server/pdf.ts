import { once } from "node:events";
import { Worker } from "node:worker_threads";

/** What a page is made of, in the words of the library that draws it. */
export type PdfContent = string | number | { readonly [property: string]: unknown } | readonly PdfContent[];

export interface PdfDocument {
  content: PdfContent;
  [property: string]: unknown;
}

/** The document's bytes. Others are answered while it is drawn. */
export async function drawPdf(document: PdfDocument): Promise<Buffer> {
  const drawer = new Worker(new URL("./pdfDrawer.mjs", import.meta.url), { workerData: document });
  try {
    const [bytes] = (await once(drawer, "message")) as [Uint8Array];
    return Buffer.from(bytes);
  } finally {
    void drawer.terminate();
  }
}
