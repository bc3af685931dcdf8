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
import { DOCUMENT_LABEL } from "@/ui/modules/invoices/documentLabels";
import { openInvoice } from "@/ui/modules/invoices/openInvoice";
import { RecordPaymentDialog } from "@/ui/modules/invoices/receipts/RecordPaymentDialog";
import { useGoBackFromDocument } from "@/ui/modules/invoices/useGoBackFromDocument";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";
import { useSaving } from "@/ui/records/useSaving";
import { InvoicePdfPreviewDialog } from "./InvoicePdfPreviewDialog";
import { SendInvoiceEmailDialog } from "./SendInvoiceEmailDialog";

interface InvoiceActionBarProps {
  invoice: InvoiceDetail;
  /** The tax invoice that was created from this proforma. */
  convertedInvoice: Invoice | undefined;
  clientEmail: string | undefined;
}

/** The header of a document's page, with the Back button and the document's actions. */
export function InvoiceActionBar({ invoice, convertedInvoice, clientEmail }: InvoiceActionBarProps) {
  const { id, documentType, documentNumber, status } = invoice;
  const label = DOCUMENT_LABEL[documentType];
  const [openDialog, setOpenDialog] = useState<"payment" | "mail" | "preview">();
  const [ccText, setCcText] = useState("");
  const closeDialog = () => setOpenDialog(undefined);
  const { label: backLabel, isTabActive } = useBack();
  const goBack = useGoBackFromDocument(documentType);
  const invoicePdf = useInvoicePdf(invoice, closeDialog);

  const conversion = useSaving(useConvertProformaToInvoice().mutateAsync, {
    successMessage: (newInvoice) => `Converted to ${newInvoice.documentNumber}`,
    errorTitle: "Could not convert to invoice",
    close: (newInvoice) => isTabActive() && openInvoice(newInvoice),
  });
  const removal = useSaving(useDeleteInvoice().mutateAsync, {
    successMessage: `${label} deleted`,
    errorTitle: `Could not delete ${label.toLowerCase()}`,
    close: goBack,
  });

  const canConvert = documentType === "proforma" && status !== "converted";
  return (
    <header className="flex shrink-0 flex-wrap items-center justify-between gap-x-4 gap-y-2 border-faint border-b bg-tint px-5 pt-2 pb-3 narrow:px-4 short:pt-1 short:pb-2">
      <button
        type="button"
        data-back
        className="flex items-center gap-2 font-medium text-muted hover:text-primary"
        onClick={goBack}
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
          onClick={() => setOpenDialog("mail")}
        />
        <IconButton
          icon={Download}
          variant="secondary"
          size="icon"
          title="Preview & Download PDF"
          disabled={invoicePdf.isLoading}
          onClick={() => {
            setOpenDialog("preview");
            invoicePdf.loadPreview();
          }}
        />
        {status !== "paid" && status !== "converted" && (
          <Button variant={canConvert ? "secondary" : "primary"} onClick={() => setOpenDialog("payment")}>
            <Icon icon={Wallet} size={14} />
            Record Payment
          </Button>
        )}
        {canConvert && (
          <Button variant="primary" disabled={conversion.isSaving} onClick={() => conversion.save(id)}>
            <Icon icon={Check} size={14} />
            Mark as Invoice
          </Button>
        )}
        {convertedInvoice && (
          <Button variant="primary" onClick={() => openInvoice(convertedInvoice)}>
            <Icon icon={Check} size={14} />
            View {convertedInvoice.documentNumber}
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
          <DropdownMenuItem icon={Trash2} danger onSelect={() => removal.save(id)}>
            Delete {label}
          </DropdownMenuItem>
        </MoreMenu>
      </div>
      {openDialog === "payment" && <RecordPaymentDialog invoice={invoice} onClose={closeDialog} />}
      {openDialog === "mail" && (
        <SendInvoiceEmailDialog
          id={id}
          documentNumber={documentNumber}
          defaultTo={clientEmail}
          initialCc={ccText}
          onClose={(newCcText) => {
            setCcText(newCcText);
            closeDialog();
          }}
        />
      )}
      {openDialog === "preview" && (
        <InvoicePdfPreviewDialog
          documentNumber={documentNumber}
          base64Data={invoicePdf.preview?.base64Data}
          onDownload={invoicePdf.download}
          downloading={invoicePdf.isLoading}
          onClose={closeDialog}
        />
      )}
    </header>
  );
}

/**
 * The PDF of a document, for a preview and to download it. Downloading a tax invoice also issues the invoice, because
 * users give the file to the client.
 */
function useInvoicePdf(
  { id, documentType, documentNumber, isOut, updatedAt }: InvoiceDetail,
  onLoadError: () => void,
) {
  const canIssue = usePermissions().can("invoices", "edit");
  const isIssuedOnDownload = canIssue && documentType === "invoice" && !isOut;
  const [preview, setPreview] = useState<
    Awaited<ReturnType<typeof downloadInvoicePdf>> & { invoiceUpdatedAt: string }
  >();
  const loadPdf = async () => {
    const newPreview = { ...(await downloadInvoicePdf(id)), invoiceUpdatedAt: updatedAt };
    setPreview(newPreview);
    return newPreview;
  };
  const loading = useSaving(
    async () => {
      setPreview(undefined);
      try {
        await loadPdf();
      } catch (error) {
        onLoadError();
        throw error;
      }
    },
    { errorTitle: "Could not preview PDF" },
  );
  const issuing = useSaving(useUpdateInvoice().mutateAsync, {
    successMessage: {
      title: "PDF downloaded",
      body: `Downloading the PDF also issues the invoice, so ${documentNumber} isn't a draft any more.`,
    },
    errorTitle: "PDF downloaded, but could not issue the invoice",
  });
  const downloading = useSaving(
    async ({ invoiceUpdatedAt }: NonNullable<typeof preview>) => {
      if (invoiceUpdatedAt === updatedAt) {
        // The preview may be outdated although the invoice hasn't changed. For example, the client may have been renamed
        // or have paid an advance.
        const { fileName, base64Data } = await loadPdf();
        const isSaved = await window.api.saveFile({ suggestedName: fileName, base64Data });
        // The file is saved, even if the audit log entry fails.
        if (isSaved) logInvoicePdfSaved(id).catch(() => {});
        return isSaved;
      }
      loading.save();
      throw new Error(
        "The document was changed after this preview was created. Check the new preview before you download it.",
      );
    },
    {
      successMessage: (isSaved) => isSaved && !isIssuedOnDownload && "PDF downloaded",
      errorTitle: "Could not download PDF",
      close: (isSaved) => isSaved && isIssuedOnDownload && issuing.save({ id, status: "sent" }),
    },
  );
  return {
    preview,
    loadPreview: loading.save,
    isLoading: loading.isSaving || downloading.isSaving,
    download: () => preview && downloading.save(preview),
  };
}
