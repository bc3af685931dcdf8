import { useEffect, useRef, useState } from "react";

const SCALE = 1.5;

/** Every page of a PDF, one below the other. What draws them is large, and loads when the first one is shown. */
export function PdfViewer({ data }: { data: Uint8Array }) {
  const surface = useRef<HTMLDivElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [failure, setFailure] = useState<string>();

  useEffect(() => {
    let isLive = true;
    let close = () => {};

    async function draw() {
      const { openPdf } = await import("./openPdf");
      if (!isLive) return;
      const pdf = openPdf(data);
      close = pdf.close;
      const opened = await pdf.document;
      if (!isLive) return;
      surface.current?.replaceChildren();
      setFailure(undefined);
      setIsOpen(true);
      for (let number = 1; number <= opened.numPages; number++) {
        const page = await opened.getPage(number);
        if (!isLive) return;
        const viewport = page.getViewport({ scale: SCALE });
        const canvas = document.createElement("canvas");
        canvas.width = viewport.width;
        canvas.height = viewport.height;
        canvas.role = "img";
        canvas.ariaLabel = `Page ${number} of ${opened.numPages}`;
        canvas.className = "mx-auto mb-3 block max-w-full shadow-raised";
        surface.current?.append(canvas);
        const canvasContext = canvas.getContext("2d");
        if (canvasContext) await page.render({ canvas, canvasContext, viewport }).promise;
      }
    }
    draw().catch((error) => {
      // What is cancelled fails as well.
      if (isLive) setFailure(error instanceof Error ? error.message : "Could not render this PDF.");
    });

    return () => {
      isLive = false;
      close();
    };
  }, [data]);

  return (
    <>
      {failure ? (
        <p role="alert" className="text-danger text-small">
          {failure}
        </p>
      ) : (
        !isOpen && (
          <p role="status" className="py-8 text-center text-faint">
            Opening the PDF…
          </p>
        )
      )}
      <div ref={surface} hidden={!!failure} />
    </>
  );
}
