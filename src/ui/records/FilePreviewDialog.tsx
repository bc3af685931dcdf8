import { type ReactNode, useMemo, useState } from "react";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { PdfViewer } from "@/ui/kit/PdfViewer";

const PDF = "application/pdf";
const isPicture = (mimeType: string) => mimeType.startsWith("image/");

/** Whether a file of this type can be looked at here. All others are saved instead. */
export const canPreview = (mimeType: string) => isPicture(mimeType) || mimeType === PDF;

/** As the server answers it. */
export interface FileToShow {
  originalName: string;
  mimeType: string;
  base64Data: string;
}

interface FilePreviewDialogProps {
  file: FileToShow;
  onClose: () => void;
}

/** Shows a stored picture or PDF. */
export const FilePreviewDialog = ({ file, onClose }: FilePreviewDialogProps) => (
  <Dialog onClose={onClose} title={file.originalName} width={900} holdsInput={false}>
    <ShownDocument label={file.originalName}>
      {isPicture(file.mimeType) ? <Picture {...file} /> : <StoredPdf base64Data={file.base64Data} />}
    </ShownDocument>
  </Dialog>
);

/** What a dialog shows of a document. It is as high as the dialog can be from the start: pages and pictures take a while. */
export const ShownDocument = ({ label, children }: { label: string; children: ReactNode }) => (
  <div
    role="document"
    aria-label={label}
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it
    tabIndex={0}
    className="grid min-h-[calc(86vh-80px)] grid-cols-1 content-center -outline-offset-2 short:min-h-[calc(100vh-134px)]"
  >
    {children}
  </div>
);

function Picture({ originalName, mimeType, base64Data }: FileToShow) {
  const [isUnknown, setIsUnknown] = useState(false);
  if (isUnknown) {
    return (
      <p role="alert">This picture is damaged, or of a kind that can only be opened in another program.</p>
    );
  }
  return (
    <img
      src={`data:${mimeType};base64,${base64Data}`}
      alt={originalName}
      className="mx-auto block max-w-full"
      onError={() => setIsUnknown(true)}
    />
  );
}

/** The pages of a PDF as the server answers it. */
export function StoredPdf({ base64Data }: { base64Data: string }) {
  const data = useMemo(() => Uint8Array.from(atob(base64Data), (byte) => byte.charCodeAt(0)), [base64Data]);
  return <PdfViewer data={data} />;
}
