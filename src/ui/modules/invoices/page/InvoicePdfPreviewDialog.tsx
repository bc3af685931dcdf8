import { Download } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { Base64PdfViewer, DocumentArea } from "@/ui/records/FilePreviewDialog";

interface InvoicePdfPreviewDialogProps {
  documentNumber: string;
  /** Undefined while the PDF is being created. */
  base64Data: string | undefined;
  onDownload: () => void;
  downloading: boolean;
  onClose: () => void;
}

export const InvoicePdfPreviewDialog = ({
  documentNumber,
  base64Data,
  onDownload,
  downloading,
  onClose,
}: InvoicePdfPreviewDialogProps) => (
  <Dialog
    onClose={onClose}
    title={`Preview — ${documentNumber}`}
    width={860}
    hasUnsavedInput={false}
    footer={
      <Button variant="primary" disabled={!base64Data || downloading} onClick={onDownload}>
        <Icon icon={Download} size={14} />
        Download
      </Button>
    }
  >
    <DocumentArea label={documentNumber}>
      {base64Data ? (
        <Base64PdfViewer base64Data={base64Data} />
      ) : (
        <p role="status" className="py-8 text-center text-faint">
          Preparing preview…
        </p>
      )}
    </DocumentArea>
  </Dialog>
);
