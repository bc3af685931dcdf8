import { ReceiptIndianRupee, Trash2, Wallet } from "lucide-react";
import { useMemo, useState } from "react";
import type { Invoice } from "@/contract/invoices";
import type { Payment } from "@/contract/payments";
import { sumRupees } from "@/rules/invoices/money";
import { useInvoices } from "@/ui/data/invoices";
import { useDeletePayment, usePayments } from "@/ui/data/payments";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { formatAmount } from "@/ui/kit/numbers";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { amountColumn, codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { BillingToolbar } from "@/ui/modules/invoices/BillingToolbar";
import { DOCUMENT_LABEL } from "@/ui/modules/invoices/documentLabels";
import { type BillingRow, useBillingList } from "@/ui/modules/invoices/useBillingList";
import { PageActions } from "@/ui/navigation/PageActions";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { RecordPaymentDialog } from "./RecordPaymentDialog";

const getReceiptDate = ({ paymentDate }: Payment) => paymentDate;

type Row = BillingRow<Payment>;

/** `findInvoice` returns the first document that a receipt is allocated to. `isLoaded` is false until it can. */
const createColumns = (
  findInvoice: (receipt: Row) => Invoice | undefined,
  isLoaded: boolean,
): TableColumn<Row>[] => [
  codeColumn("ID", ({ documentNumber }) => documentNumber, { width: 150 }),
  textColumn("Billing Org", ({ billingOrgName }) => billingOrgName),
  nameColumn("Business Name", ({ clientName }) => clientName, { width: 200, pinned: false }),
  amountColumn("Amount", ({ amount }) => amount, { width: 110 }),
  dateColumn("Payment Date", getReceiptDate),
  textColumn("Method", ({ method }) => method, { width: 110, grows: false }),
  codeColumn("Invoice #", (receipt) => findInvoice(receipt)?.documentNumber, { width: 150 }),
  {
    header: "Proforma/Invoice",
    width: 124,
    cell: (receipt) => {
      const document = findInvoice(receipt);
      return document ? (
        <Badge>{DOCUMENT_LABEL[document.documentType]}</Badge>
      ) : (
        <span className="text-faint">{isLoaded || receipt.allocations.length === 0 ? "Advance" : "—"}</span>
      );
    },
  },
  codeColumn("Reference", ({ referenceNumber }) => referenceNumber),
];

/** The receipts of a financial year. */
export function ReceiptsPanel() {
  const query = usePayments();
  const list = useBillingList(query.data, getReceiptDate);
  const invoices = useInvoices().data;
  const [isRecording, setIsRecording] = useState(false);
  const openPaymentDialog = () => setIsRecording(true);
  const removal = useSaving(useDeletePayment().mutateAsync, {
    successMessage: "Receipt deleted",
    errorTitle: "Could not delete receipt",
  });

  const dataColumns = useMemo(() => {
    const invoicesById = new Map(invoices?.map((invoice) => [invoice.id, invoice]));
    return createColumns(
      ({ allocations: [firstAllocation] }) => firstAllocation && invoicesById.get(firstAllocation.invoiceId),
      !!invoices,
    );
  }, [invoices]);
  const columns: TableColumn<Row>[] = [
    ...dataColumns,
    {
      header: "",
      width: 54,
      cell: ({ id, documentNumber }) => (
        <IconButton
          icon={Trash2}
          color="danger"
          title="Delete receipt"
          aria-label={`Delete receipt ${documentNumber}`}
          disabled={removal.isSaving}
          onClick={() => removal.save(id)}
        />
      ),
    },
  ];

  const formatTotal = (getAmount: (receipt: Row) => number) =>
    query.data ? formatAmount(sumRupees(list.filteredRecords.map(getAmount))) : "—";
  return (
    <>
      <PageActions>
        <Button variant="primary" onClick={openPaymentDialog}>
          <Icon icon={Wallet} size={14} />
          Record Payment
        </Button>
      </PageActions>
      <BillingToolbar list={list} />
      <StatCardStrip
        items={[
          { label: "Total Receipts", value: formatTotal(({ amount }) => amount), icon: ReceiptIndianRupee },
          { label: "Receipts", value: query.data ? list.filteredRecords.length : "—", tone: "neutral" },
          {
            label: "Advance Amount",
            value: formatTotal(({ unallocatedAmount }) => unallocatedAmount),
            tone: "warning",
          },
        ]}
      />
      <DataTable
        columns={columns}
        {...list.tableProps}
        fillHeight
        emptyState={
          <QueryState query={query} noun="receipts">
            <EmptyState
              icon={ReceiptIndianRupee}
              title="No receipts yet"
              description="Record a payment to see it listed here."
              action={
                <Button variant="primary" onClick={openPaymentDialog}>
                  + Record Payment
                </Button>
              }
            />
          </QueryState>
        }
      />
      {isRecording && <RecordPaymentDialog onClose={() => setIsRecording(false)} />}
    </>
  );
}
