import type { InvoiceDetail } from "@/contract/invoices";
import { useClientDetail } from "@/ui/data/clients";
import { useInvoice, useInvoices } from "@/ui/data/invoices";
import { DOCUMENT_LABEL } from "@/ui/modules/invoices/documentLabels";
import { openInvoice } from "@/ui/modules/invoices/openInvoice";
import { useTabTitle } from "@/ui/navigation/useTabTitle";
import { LoadedRecord } from "@/ui/records/OpenRecord";
import { InvoiceActionBar } from "./InvoiceActionBar";
import { InvoiceSheet } from "./InvoiceSheet";
import { InvoiceSidebar } from "./InvoiceSidebar";

/** The page of a proforma or tax invoice. */
export function InvoiceDocView({ invoiceId }: { invoiceId: string }) {
  const query = useInvoice(invoiceId);
  return (
    <LoadedRecord query={query} noun="document">
      {(invoice) => <InvoiceDocument invoice={invoice} />}
    </LoadedRecord>
  );
}

function InvoiceDocument({ invoice }: { invoice: InvoiceDetail }) {
  const { id, documentNumber, clientId } = invoice;
  useTabTitle(documentNumber);
  const client = useClientDetail(clientId).data;
  const invoices = useInvoices().data;
  const convertedInvoice =
    invoice.status === "converted"
      ? invoices?.find(({ convertedFromProformaId }) => convertedFromProformaId === id)
      : undefined;

  return (
    <>
      <InvoiceActionBar invoice={invoice} convertedInvoice={convertedInvoice} clientEmail={client?.email} />
      <div className="grid min-h-0 flex-1 max-[1279px]:flex max-[1279px]:flex-col max-[1279px]:overflow-y-auto max-[1279px]:[scrollbar-gutter:stable] min-[1280px]:grid-cols-[minmax(0,1fr)_280px]">
        <div className="flex flex-col overflow-auto pt-4 pr-2.5 pb-4 pl-5 max-[1279px]:shrink-0 max-[1279px]:overflow-visible min-[1280px]:[scrollbar-gutter:stable] narrow:pr-1.5 narrow:pl-4">
          <InvoiceSheet invoice={invoice}>
            {convertedInvoice && (
              <p className="mt-1">
                <button
                  type="button"
                  className="font-semibold text-brand hover:underline"
                  onClick={() => openInvoice(convertedInvoice)}
                >
                  → {convertedInvoice.documentNumber}
                </button>
              </p>
            )}
          </InvoiceSheet>
        </div>
        <InvoiceSidebar
          invoiceId={id}
          clientId={clientId}
          clientName={invoice.clientName ?? DOCUMENT_LABEL[invoice.documentType]}
        />
      </div>
    </>
  );
}
