import { FileText, Plus, Wallet } from "lucide-react";
import { useEffect, useMemo, useState } from "react";
import type { InvoiceDocumentType } from "@/contract/constants/invoices";
import type { Invoice } from "@/contract/invoices";
import { sumRupees } from "@/rules/invoices/money";
import { useInvoices } from "@/ui/data/invoices";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { formatAmount } from "@/ui/kit/numbers";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { amountColumn, codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { BillingToolbar } from "@/ui/modules/invoices/BillingToolbar";
import { DOCUMENT_LABEL } from "@/ui/modules/invoices/documentLabels";
import { InvoiceStatusBadge } from "@/ui/modules/invoices/InvoiceStatusBadge";
import { openInvoice } from "@/ui/modules/invoices/openInvoice";
import { RecordPaymentDialog } from "@/ui/modules/invoices/receipts/RecordPaymentDialog";
import { type BillingRow, useBillingList } from "@/ui/modules/invoices/useBillingList";
import { PageActions } from "@/ui/navigation/PageActions";
import { useShellStore } from "@/ui/navigation/shellStore";
import { QueryState } from "@/ui/records/QueryState";
import { invoiceTotalCards } from "./invoiceTotalCards";

const getInvoiceDate = ({ issueDate }: Invoice) => issueDate;

type Row = BillingRow<Invoice>;

const COLUMNS = [
  codeColumn<Row>("ID", ({ documentNumber }) => documentNumber),
  nameColumn<Row>("Business Name", ({ clientName }) => clientName, { width: 180, pinned: false }),
  textColumn<Row>("Billing Org", ({ billingOrgName }) => billingOrgName, { width: 136 }),
  dateColumn<Row>("Date", getInvoiceDate),
  amountColumn<Row>("Total", ({ totalPayable }) => totalPayable, { width: 124 }),
  { header: "Status", width: 124, cell: ({ status }: Row) => <InvoiceStatusBadge status={status} /> },
];

const { openView } = useShellStore.getState();

/** The proformas or tax invoices of a financial year, with their totals. */
export function InvoicePanel({ documentType }: { documentType: InvoiceDocumentType }) {
  // Loads both types, because receipts and reports use the same cached list.
  const query = useInvoices();
  const documents = useMemo(
    () => query.data?.filter((invoice) => invoice.documentType === documentType),
    [query.data, documentType],
  );
  const list = useBillingList(documents, getInvoiceDate);
  const [selectedCardIndex, setSelectedCardIndex] = useState(0);
  const [isRecording, setIsRecording] = useState(false);
  const label = DOCUMENT_LABEL[documentType];

  const { page, onPageChange } = list.tableProps;
  const showFirstPage = () => onPageChange({ ...page, pageIndex: 0 });
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the user switches between proformas and invoices
  useEffect(showFirstPage, [documentType]);

  const cards = invoiceTotalCards(documentType).map(({ label, isIncluded, getAmount }) => {
    const includedInvoices = list.filteredRecords.filter(isIncluded);
    return {
      label: query.data ? `${label} (${includedInvoices.length})` : label,
      includedInvoices,
      sum: sumRupees(includedInvoices.map(getAmount)),
    };
  });

  const openNewInvoice = () => openView({ kind: "invoiceAdd", documentType }, `Add ${label}`);

  return (
    <>
      <PageActions>
        <Button onClick={() => setIsRecording(true)}>
          <Icon icon={Wallet} size={14} />
          Record payment
        </Button>
        <Button variant="primary" onClick={openNewInvoice}>
          <Icon icon={Plus} size={14} />
          Add
        </Button>
      </PageActions>

      <BillingToolbar list={list} />

      <StatCardStrip
        items={cards.map(({ label, sum }, index) => ({
          label,
          value: query.data ? formatAmount(sum, "exact") : "—",
          icon: index === 0 ? FileText : undefined,
          active: index === selectedCardIndex,
          onClick: () => {
            setSelectedCardIndex(index === selectedCardIndex ? 0 : index);
            showFirstPage();
          },
        }))}
      />

      <DataTable
        columns={COLUMNS}
        {...list.tableProps}
        data={cards[selectedCardIndex].includedInvoices}
        onRowClick={openInvoice}
        fillHeight
        emptyState={
          <QueryState query={query} noun={`${label.toLowerCase()}s`}>
            <EmptyState
              icon={FileText}
              title={`No ${label.toLowerCase()}s yet`}
              description={`Create your first ${label.toLowerCase()} to get started.`}
              action={
                <Button variant="primary" onClick={openNewInvoice}>
                  + Add {label}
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
