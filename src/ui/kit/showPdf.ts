import { getDocument, type PDFPageProxy, PDFWorker } from "pdfjs-dist";
import workerFile from "pdfjs-dist/build/pdf.worker.min.mjs?url";
import dingbats from "pdfjs-dist/standard_fonts/FoxitDingbats.pfb?url";
import symbols from "pdfjs-dist/standard_fonts/FoxitSymbol.pfb?url";
import jbig2 from "pdfjs-dist/wasm/jbig2.wasm?url";
import openjpeg from "pdfjs-dist/wasm/openjpeg.wasm?url";

const SCALE = 1.5;

/** Decoders for scanned pages, and two fonts that a PDF may use without containing them. */
const RESOURCE_URLS: Record<string, string> = {
  "jbig2.wasm": jbig2,
  "openjpeg.wasm": openjpeg,
  "FoxitDingbats.pfb": dingbats,
  "FoxitSymbol.pfb": symbols,
};

/**
 * The PDF library calls `fetch` for the files in `RESOURCE_URLS`. In the installed app, the library's worker can't read
 * files itself.
 */
class ResourceLoader {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const response = await fetch(RESOURCE_URLS[filename]);
    return new Uint8Array(await response.arrayBuffer());
  }
}

/**
 * Renders the pages of a PDF into `container`. The returned function stops this and frees the memory. `bytes` stays
 * usable.
 */
export function showPdf(
  bytes: Uint8Array,
  container: Element,
  { onOpen, onFailure }: { onOpen: () => void; onFailure: (error: unknown) => void },
): () => void {
  // By default, the library would start the worker from a blob, which the content security policy forbids.
  const port = new Worker(workerFile, { type: "module" });
  const opening = getDocument({
    data: bytes.slice(),
    worker: PDFWorker.create({ port }),
    BinaryDataFactory: ResourceLoader,
    useWorkerFetch: false,
  });
  // A cancelled operation fails as well, but this isn't an error.
  const fail = (error: unknown) => {
    if (!opening.destroyed) onFailure(error);
  };

  // Only pages near the visible ones are rendered, because the 300 pages of a bank statement would need more than a
  // gigabyte.
  const pages = new Map<Element, PDFPageProxy>();
  const nearbyFrames = new Set<Element>();
  let drawingQueue = Promise.resolve();
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        if (isIntersecting) {
          nearbyFrames.add(target);
          drawingQueue = drawingQueue.then(() => drawPage(target)).catch(fail);
        } else {
          nearbyFrames.delete(target);
          target.replaceChildren();
        }
      }
    },
    { scrollMargin: "100%" },
  );

  async function drawPage(frame: Element): Promise<void> {
    // The user may have scrolled on since the page was added to the queue.
    if (opening.destroyed || !nearbyFrames.has(frame) || frame.firstChild) return;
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
    container.replaceChildren();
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
      container.append(frame);
      observer.observe(frame);
    }
  }
  open().catch(fail);

  return () => {
    observer.disconnect();
    opening.destroy().finally(() => port.terminate());
  };
}
