import { type ReactNode, useMemo, useState } from "react";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { PdfViewer } from "@/ui/kit/PdfViewer";

const PDF = "application/pdf";
const isImage = (mimeType: string) => mimeType.startsWith("image/");

/** Whether the app can show files of this type. Other files are downloaded instead. */
export const canPreview = (mimeType: string) => isImage(mimeType) || mimeType === PDF;

/** A file as returned by the server. */
export interface PreviewedFile {
  originalName: string;
  mimeType: string;
  base64Data: string;
}

interface FilePreviewDialogProps {
  file: PreviewedFile;
  onClose: () => void;
}

/** Shows a stored image or PDF. */
export const FilePreviewDialog = ({ file, onClose }: FilePreviewDialogProps) => (
  <Dialog onClose={onClose} title={file.originalName} width={900} hasUnsavedInput={false}>
    <DocumentArea label={file.originalName}>
      {isImage(file.mimeType) ? <ImageView {...file} /> : <Base64PdfViewer base64Data={file.base64Data} />}
    </DocumentArea>
  </Dialog>
);

/**
 * The scrollable area in which a dialog shows a document. It has its full height from the start, because pages and
 * images take a while to load.
 */
export const DocumentArea = ({ label, children }: { label: string; children: ReactNode }) => (
  <div
    role="document"
    aria-label={label}
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll the content
    tabIndex={0}
    className="grid min-h-[calc(86vh-80px)] grid-cols-1 content-center -outline-offset-2 short:min-h-[calc(100vh-134px)]"
  >
    {children}
  </div>
);

function ImageView({ originalName, mimeType, base64Data }: PreviewedFile) {
  const [isUnreadable, setIsUnreadable] = useState(false);
  if (isUnreadable) {
    return <p role="alert">This image is damaged, or can only be opened in another program.</p>;
  }
  return (
    <img
      src={`data:${mimeType};base64,${base64Data}`}
      alt={originalName}
      className="mx-auto block max-w-full"
      onError={() => setIsUnreadable(true)}
    />
  );
}

export function Base64PdfViewer({ base64Data }: { base64Data: string }) {
  const data = useMemo(() => Uint8Array.from(atob(base64Data), (byte) => byte.charCodeAt(0)), [base64Data]);
  return <PdfViewer data={data} />;
}
