import { getDocument, type PDFPageProxy, PDFWorker } from "pdfjs-dist";
import workerFile from "pdfjs-dist/build/pdf.worker.min.mjs?url";
import dingbats from "pdfjs-dist/standard_fonts/FoxitDingbats.pfb?url";
import symbols from "pdfjs-dist/standard_fonts/FoxitSymbol.pfb?url";
import jbig2 from "pdfjs-dist/wasm/jbig2.wasm?url";
import openjpeg from "pdfjs-dist/wasm/openjpeg.wasm?url";

const SCALE = 1.5;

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

/**
 * Fills an element with the pages of a PDF, until the function that it returns is called. The bytes stay the caller's.
 */
export function showPdf(
  bytes: Uint8Array,
  surface: Element,
  { onOpen, onFailure }: { onOpen: () => void; onFailure: (error: unknown) => void },
): () => void {
  // Left to itself, the renderer would start the worker from a text, which the page's policy forbids.
  const port = new Worker(workerFile, { type: "module" });
  const opening = getDocument({
    data: bytes.slice(),
    worker: PDFWorker.create({ port }),
    BinaryDataFactory: Parts,
    useWorkerFetch: false,
  });
  // What is cancelled fails as well.
  const fail = (error: unknown) => {
    if (!opening.destroyed) onFailure(error);
  };

  // Only pages near the ones in sight are drawn: the 300 of a bank statement take more than a gigabyte.
  const pages = new Map<Element, PDFPageProxy>();
  const near = new Set<Element>();
  let drawing = Promise.resolve();
  const watch = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        if (isIntersecting) {
          near.add(target);
          drawing = drawing.then(() => draw(target)).catch(fail);
        } else {
          near.delete(target);
          target.replaceChildren();
        }
      }
    },
    { scrollMargin: "100%" },
  );

  async function draw(frame: Element): Promise<void> {
    // It may be out of sight again.
    if (opening.destroyed || !near.has(frame) || frame.firstChild) return;
    const page = pages.get(frame)!;
    const viewport = page.getViewport({ scale: SCALE });
    const canvas = document.createElement("canvas");
    canvas.width = viewport.width;
    canvas.height = viewport.height;
    canvas.className = "block size-full";
    frame.append(canvas);
    const canvasContext = canvas.getContext("2d");
    if (canvasContext) await page.render({ canvas, canvasContext, viewport }).promise;
    page.cleanup();
  }

  async function open(): Promise<void> {
    const pdf = await opening.promise;
    surface.replaceChildren();
    onOpen();
    for (let number = 1; number <= pdf.numPages; number++) {
      const page = await pdf.getPage(number);
      const { width, height } = page.getViewport({ scale: SCALE });
      const frame = document.createElement("div");
      frame.role = "img";
      frame.ariaLabel = `Page ${number} of ${pdf.numPages}`;
      frame.className = "mx-auto mb-3 max-w-full shadow-raised";
      frame.style.width = `${width}px`;
      frame.style.aspectRatio = `${width} / ${height}`;
      pages.set(frame, page);
      surface.append(frame);
      watch.observe(frame);
    }
  }
  open().catch(fail);

  return () => {
    watch.disconnect();
    opening.destroy().finally(() => port.terminate());
  };
}
