import { useEffect, useRef, useState } from "react";

/** Every page of a PDF, one below the other. What draws them is large, and loads when the first one is shown. */
export function PdfViewer({ data }: { data: Uint8Array }) {
  const surface = useRef<HTMLDivElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [failure, setFailure] = useState<string>();

  useEffect(() => {
    let isLive = true;
    let close = () => {};
    const onOpen = () => {
      setIsOpen(true);
      setFailure(undefined);
    };
    const onFailure = (error: unknown) =>
      setFailure(error instanceof Error ? error.message : "Could not render this PDF.");

    import("./showPdf")
      .then(({ showPdf }) => {
        if (isLive) close = showPdf(data, surface.current!, { onOpen, onFailure });
      })
      .catch(onFailure);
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
