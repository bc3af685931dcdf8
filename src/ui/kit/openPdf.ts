import { getDocument, PDFWorker } from "pdfjs-dist";
import workerFile from "pdfjs-dist/build/pdf.worker.min.mjs?url";
import dingbats from "pdfjs-dist/standard_fonts/FoxitDingbats.pfb?url";
import symbols from "pdfjs-dist/standard_fonts/FoxitSymbol.pfb?url";
import jbig2 from "pdfjs-dist/wasm/jbig2.wasm?url";
import openjpeg from "pdfjs-dist/wasm/openjpeg.wasm?url";

/** What decodes scanned pages, and the two faces that PDFs take for granted and machines lack. */
const PARTS: Record<string, string> = {
  "jbig2.wasm": jbig2,
  "openjpeg.wasm": openjpeg,
  "FoxitDingbats.pfb": dingbats,
  "FoxitSymbol.pfb": symbols,
};

/** In the installed app a worker can't read files, so the page reads them for it. */
class Parts {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const response = await fetch(PARTS[filename]);
    return new Uint8Array(await response.arrayBuffer());
  }
}

/** Opens a PDF in a worker of its own. The bytes stay the caller's. */
export function openPdf(bytes: Uint8Array) {
  // Left to itself, the renderer would start the worker from a text, which the page's policy forbids.
  const port = new Worker(workerFile, { type: "module" });
  const opening = getDocument({
    data: bytes.slice(),
    worker: PDFWorker.create({ port }),
    BinaryDataFactory: Parts,
    useWorkerFetch: false,
  });
  return {
    document: opening.promise,
    /** Also stops what is still being drawn. */
    close: () => {
      opening.destroy().finally(() => port.terminate());
    },
  };
}
