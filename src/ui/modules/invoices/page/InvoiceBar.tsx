import { ArrowLeft, Check, Download, Mail, Pencil, Trash2, Wallet } from "lucide-react";
import { useState } from "react";
import type { Invoice, InvoiceDetail } from "@/contract/invoices";
import { usePermissions } from "@/ui/data/authStore";
import {
  downloadInvoicePdf,
  logInvoicePdfSaved,
  useConvertProformaToInvoice,
  useDeleteInvoice,
  useUpdateInvoice,
} from "@/ui/data/invoices";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { DOCUMENT_LABEL } from "@/ui/modules/invoices/documents";
import { openInvoice } from "@/ui/modules/invoices/openInvoice";
import { RecordPaymentDialog } from "@/ui/modules/invoices/receipts/RecordPaymentDialog";
import { useLeaveDocument } from "@/ui/modules/invoices/useLeaveDocument";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";
import { useSaving } from "@/ui/records/useSaving";
import { InvoicePdfPreviewDialog } from "./InvoicePdfPreviewDialog";
import { SendInvoiceEmailDialog } from "./SendInvoiceEmailDialog";

interface InvoiceBarProps {
  invoice: InvoiceDetail;
  /** The tax invoice that a proforma became. */
  converted: Invoice | undefined;
  clientEmail: string | undefined;
}

/** The way back, and what can be done with the document. */
export function InvoiceBar({ invoice, converted, clientEmail }: InvoiceBarProps) {
  const { id, documentType, documentNumber, status } = invoice;
  const label = DOCUMENT_LABEL[documentType];
  const [dialog, setDialog] = useState<"payment" | "mail" | "preview">();
  const [copies, setCopies] = useState("");
  const close = () => setDialog(undefined);
  const { label: backLabel, isTabActive } = useBack();
  const leave = useLeaveDocument(documentType);
  const pdf = usePdf(invoice, close);

  const converting = useSaving(useConvertProformaToInvoice().mutateAsync, {
    successMessage: (made) => `Converted to ${made.documentNumber}`,
    errorTitle: "Could not convert to invoice",
    close: (made) => isTabActive() && openInvoice(made),
  });
  const removing = useSaving(useDeleteInvoice().mutateAsync, {
    successMessage: `${label} deleted`,
    errorTitle: `Could not delete ${label.toLowerCase()}`,
    close: leave,
  });

  const isProforma = documentType === "proforma" && status !== "converted";
  return (
    <header className="flex shrink-0 flex-wrap items-center justify-between gap-x-4 gap-y-2 border-faint border-b bg-tint px-5 pt-2 pb-3 narrow:px-4 short:pt-1 short:pb-2">
      <button
        type="button"
        data-back
        className="flex items-center gap-2 font-medium text-muted hover:text-primary"
        onClick={leave}
      >
        <Icon icon={ArrowLeft} />
        Back to {backLabel}
      </button>
      <div className="flex flex-wrap items-center gap-2">
        <IconButton
          icon={Mail}
          variant="secondary"
          size="icon"
          title="Email"
          onClick={() => setDialog("mail")}
        />
        <IconButton
          icon={Download}
          variant="secondary"
          size="icon"
          title="Preview & Download PDF"
          disabled={pdf.isDrawing}
          onClick={() => {
            setDialog("preview");
            pdf.draw();
          }}
        />
        {status !== "paid" && status !== "converted" && (
          <Button variant={isProforma ? "secondary" : "primary"} onClick={() => setDialog("payment")}>
            <Icon icon={Wallet} size={14} />
            Record Payment
          </Button>
        )}
        {isProforma && (
          <Button variant="primary" disabled={converting.isSaving} onClick={() => converting.save(id)}>
            <Icon icon={Check} size={14} />
            Mark as Invoice
          </Button>
        )}
        {converted && (
          <Button variant="primary" onClick={() => openInvoice(converted)}>
            <Icon icon={Check} size={14} />
            View {converted.documentNumber}
          </Button>
        )}
        <MoreMenu label="More">
          <DropdownMenuItem
            icon={Pencil}
            onSelect={() =>
              useShellStore
                .getState()
                .openView({ kind: "invoiceAdd", documentType, editingId: id }, `Edit ${documentNumber}`)
            }
          >
            Edit {label}
          </DropdownMenuItem>
          <DropdownMenuItem icon={Trash2} danger onSelect={() => removing.save(id)}>
            Delete {label}
          </DropdownMenuItem>
        </MoreMenu>
      </div>
      {dialog === "payment" && <RecordPaymentDialog invoice={invoice} onClose={close} />}
      {dialog === "mail" && (
        <SendInvoiceEmailDialog
          id={id}
          documentNumber={documentNumber}
          defaultTo={clientEmail}
          cc={copies}
          onClose={(cc) => {
            setCopies(cc);
            close();
          }}
        />
      )}
      {dialog === "preview" && (
        <InvoicePdfPreviewDialog
          documentNumber={documentNumber}
          base64Data={pdf.file?.base64Data}
          onDownload={pdf.keep}
          downloading={pdf.isDrawing}
          onClose={close}
        />
      )}
    </header>
  );
}

/**
 * The document on paper: drawn anew for each look, and kept where the user wants it. Once a tax invoice is kept, it is out:
 * people hand the file to the client.
 */
function usePdf(
  { id, documentType, documentNumber, isOut, updatedAt }: InvoiceDetail,
  onFailure: () => void,
) {
  const canIssue = usePermissions().can("invoices", "edit");
  const isIssued = canIssue && documentType === "invoice" && !isOut;
  const [file, setFile] = useState<Awaited<ReturnType<typeof downloadInvoicePdf>> & { drawnOf: string }>();
  const draw = async () => {
    const drawn = { ...(await downloadInvoicePdf(id)), drawnOf: updatedAt };
    setFile(drawn);
    return drawn;
  };
  const drawing = useSaving(
    async () => {
      setFile(undefined);
      try {
        await draw();
      } catch (error) {
        onFailure();
        throw error;
      }
    },
    { errorTitle: "Could not preview PDF" },
  );
  const issuing = useSaving(useUpdateInvoice().mutateAsync, {
    successMessage: {
      title: "PDF downloaded",
      body: `${documentNumber} is issued now, as if it had been mailed.`,
    },
    errorTitle: "PDF downloaded, but the invoice isn't issued",
  });
  const keeping = useSaving(
    async ({ drawnOf }: NonNullable<typeof file>) => {
      if (drawnOf === updatedAt) {
        // Since the look, the client may have been renamed, or have paid in advance.
        const { fileName, base64Data } = await draw();
        const isSaved = await window.api.saveFile({ suggestedName: fileName, base64Data });
        // He has the file, also when the log doesn't hear of it.
        if (isSaved) logInvoicePdfSaved(id).catch(() => {});
        return isSaved;
      }
      drawing.save();
      throw new Error("It was changed meanwhile. Look at it once more, and download it then.");
    },
    {
      successMessage: (isSaved) => isSaved && !isIssued && "PDF downloaded",
      errorTitle: "Could not download PDF",
      close: (isSaved) => isSaved && isIssued && issuing.save({ id, status: "sent" }),
    },
  );
  return {
    file,
    draw: drawing.save,
    isDrawing: drawing.isSaving || keeping.isSaving,
    keep: () => file && keeping.save(file),
  };
}
