import { useEffect, useRef, useState } from "react";

/** Shows all pages of a PDF. The PDF library is large, so it's loaded with the first PDF. */
export function PdfViewer({ data }: { data: Uint8Array }) {
  const container = useRef<HTMLDivElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [failure, setFailure] = useState<string>();

  useEffect(() => {
    let isMounted = true;
    let close = () => {};
    const onOpen = () => {
      setIsOpen(true);
      setFailure(undefined);
    };
    const onFailure = (error: unknown) =>
      setFailure(error instanceof Error ? error.message : "Could not render this PDF.");

    import("./showPdf")
      .then(({ showPdf }) => {
        if (isMounted) close = showPdf(data, container.current!, { onOpen, onFailure });
      })
      .catch(onFailure);
    return () => {
      isMounted = false;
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
      <div ref={container} hidden={!!failure} />
    </>
  );
}
