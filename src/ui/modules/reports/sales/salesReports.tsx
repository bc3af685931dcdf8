import { type GstRow, gstTotals } from "@/rules/reports/gstSummary";
import { isReceivable } from "@/rules/reports/receivable";
import type { SalesFilter } from "@/ui/data/salesAnalytics";
import { formatAmount } from "@/ui/kit/numbers";
import { amountColumn, badgeColumn, CodeText } from "@/ui/kit/tables/columns";
import { DOCUMENT_LABEL } from "@/ui/modules/invoices/documentLabels";
import { InvoiceStatusBadge, invoiceStatusLabel } from "@/ui/modules/invoices/InvoiceStatusBadge";
import { openInvoice } from "@/ui/modules/invoices/openInvoice";
import { createTableReport, type Report, type ReportData } from "@/ui/modules/reports/createTableReport";
import {
  type ReportColumn,
  reportAmountColumn,
  reportBadgeColumn,
  reportCodeColumn,
  reportDateColumn,
  reportNameColumn,
  reportTextColumn,
} from "@/ui/modules/reports/reportColumns";
import type { SalesReportId } from "@/ui/navigation/views";
import {
  createUseDocuments,
  createUseRevenueRows,
  type Receipt,
  type RevenueRow,
  type SalesDocument,
  useDocumentsByDate,
  useGstRows,
  useReceipts,
} from "./salesRows";

/** For tables that mainly consist of amounts: these columns share the width. */
const wideAmountColumn = <Row,>(...column: Parameters<typeof reportAmountColumn<Row>>) => ({
  ...reportAmountColumn(...column),
  grows: true,
});

const documentNumberColumn = {
  ...reportCodeColumn<SalesDocument>("Doc No.", (row) => row.documentNumber),
  pinned: true,
};
const clientColumn = {
  ...reportTextColumn<{ clientName?: string }>("Client", (row) => row.clientName),
  width: 210,
  getExportValue: (row: { clientName?: string }) => row.clientName ?? "—",
};
const billingOrgColumn = {
  ...reportTextColumn<{ billingOrgName?: string }>("Billing Org", (row) => row.billingOrgName),
  getExportValue: (row: { billingOrgName?: string }) => row.billingOrgName ?? "—",
};
const issueDateColumn = reportDateColumn<SalesDocument>("Issue Date", (row) => row.issueDate);
const totalColumn = reportAmountColumn<SalesDocument>("Total", (row) => row.totalPayable);

const getDocumentTypeLabel = ({ documentType }: SalesDocument) => DOCUMENT_LABEL[documentType];
const getStatusLabel = ({ status }: SalesDocument) => invoiceStatusLabel(status);

const DOCUMENT_COLUMNS: ReportColumn<SalesDocument>[] = [
  documentNumberColumn,
  {
    ...reportBadgeColumn("Type", getDocumentTypeLabel, () => "neutral"),
    getExportValue: (row) => row.documentType,
  },
  clientColumn,
  billingOrgColumn,
  issueDateColumn,
  {
    header: "Status",
    width: 130,
    cell: ({ status }) => <InvoiceStatusBadge status={status} />,
    getExportValue: getStatusLabel,
  },
  totalColumn,
];

const NO_INVOICES = { title: "No rows", description: "No invoices match this range." };
const NO_REVENUE = { title: "No data", description: "No billed revenue in this range." };

const createRevenueReport = (
  title: string,
  header: string,
  useRows: (filter: SalesFilter) => ReportData<RevenueRow>,
) =>
  createTableReport<RevenueRow, SalesFilter>({
    title,
    useRows,
    columns: [
      reportNameColumn<RevenueRow>(header, ({ label }) => label),
      reportAmountColumn<RevenueRow>("Revenue", ({ revenue }) => revenue),
    ],
    emptyText: NO_REVENUE,
  });

// Reports -----------------------------------------------------------------------------------------------------------

export const SALES_REPORTS: Record<SalesReportId, Report<SalesFilter>> = {
  masterSales: createTableReport<SalesDocument, SalesFilter>({
    title: "Master Sales",
    useRows: createUseDocuments(),
    columns: DOCUMENT_COLUMNS,
    emptyText: NO_INVOICES,
    onRowClick: openInvoice,
  }),
  proformaInvoiceReport: createTableReport<SalesDocument, SalesFilter>({
    title: "Proforma Invoice Report",
    useRows: createUseDocuments(({ documentType }) => documentType === "proforma"),
    columns: [
      ...DOCUMENT_COLUMNS,
      badgeColumn(
        "Converted",
        ({ convertedTo }) => convertedTo,
        () => "success",
        { width: 160 },
      ),
    ],
    emptyText: NO_INVOICES,
    onRowClick: openInvoice,
  }),
  proposal: createTableReport<SalesDocument, SalesFilter>({
    title: "Proposal",
    useRows: createUseDocuments(
      ({ documentType, status }) => documentType === "proforma" && ["draft", "sent"].includes(status),
    ),
    columns: DOCUMENT_COLUMNS,
    emptyText: NO_INVOICES,
    onRowClick: openInvoice,
  }),
  receivable: createTableReport<SalesDocument, SalesFilter>({
    title: "Receivable",
    useRows: createUseDocuments(isReceivable),
    columns: [
      documentNumberColumn,
      clientColumn,
      billingOrgColumn,
      reportDateColumn("Due Date", (row) => row.dueDate),
      totalColumn,
      reportAmountColumn("Paid", (row) => row.amountPaid),
      {
        ...amountColumn<SalesDocument>("Balance", (row) => row.balance),
        cell: ({ balance }) => (
          <span className="text-danger">
            <CodeText>{formatAmount(balance)}</CodeText>
          </span>
        ),
        getExportValue: (row) => row.balance,
      },
      {
        ...badgeColumn<SalesDocument>(
          "Days Overdue",
          ({ daysOverdue: days }) => (days > 0 ? `${days}d` : null),
          () => "danger",
        ),
        getExportValue: (row) => row.daysOverdue,
      },
    ],
    emptyText: { title: "No outstanding invoices", description: "Nothing receivable in this range." },
    onRowClick: openInvoice,
  }),
  paymentReceived: createTableReport<Receipt, SalesFilter>({
    title: "Payment Received",
    useRows: useReceipts,
    columns: [
      { ...reportCodeColumn("Receipt No.", (row) => row.documentNumber), pinned: true },
      reportDateColumn("Date", (row) => row.paymentDate),
      clientColumn,
      billingOrgColumn,
      { ...reportTextColumn("Method", (row) => row.method), width: 120 },
      reportTextColumn("Reference", (row) => row.referenceNumber),
      reportAmountColumn("Amount", (row) => row.amount),
      {
        ...amountColumn<Receipt>("Advance", (row) => row.unallocatedAmount || null),
        cell: ({ unallocatedAmount }) =>
          unallocatedAmount > 0 ? (
            <span className="text-warning">
              <CodeText>{formatAmount(unallocatedAmount)}</CodeText>
            </span>
          ) : (
            "—"
          ),
        getExportValue: (row) => row.unallocatedAmount,
      },
    ],
    emptyText: { title: "No payments", description: "No payments recorded in this range." },
  }),
  invoiceConsolidate: createTableReport<SalesDocument, SalesFilter>({
    title: "Invoice Consolidate",
    useRows: useDocumentsByDate,
    columns: [
      reportBadgeColumn("Source", getDocumentTypeLabel, () => "neutral"),
      documentNumberColumn,
      clientColumn,
      billingOrgColumn,
      issueDateColumn,
      reportTextColumn("Status", getStatusLabel),
      totalColumn,
    ],
    emptyText: { title: "No rows", description: "No billing documents in this range." },
    onRowClick: openInvoice,
  }),
  salesByClient: createRevenueReport("Sales By Client", "Client", createUseRevenueRows("revenueByClient")),
  revenueByUser: createRevenueReport(
    "Revenue By User",
    "Team Member",
    createUseRevenueRows("revenueByTeamMember"),
  ),
  gstReport: createTableReport<GstRow, SalesFilter>({
    title: "GST Report",
    useRows: useGstRows,
    columns: [
      { ...reportCodeColumn("Tax Rate", (row) => row.id), pinned: true, width: 100 },
      wideAmountColumn("Taxable Amount", (row) => row.taxable),
      wideAmountColumn("SGST", (row) => row.sgst),
      wideAmountColumn("CGST", (row) => row.cgst),
      wideAmountColumn("Total Tax", (row) => row.tax),
      wideAmountColumn("Total Incl. Tax", (row) => row.total),
    ],
    emptyText: { title: "No data", description: "No taxable invoices in this range." },
    totals: (rows) => <GstTotals rows={rows} />,
  }),
};

function GstTotals({ rows }: { rows: readonly GstRow[] }) {
  const { taxable, sgst, cgst, tax, total } = gstTotals(rows);
  const parts = [
    ["Taxable", taxable],
    ["SGST", sgst],
    ["CGST", cgst],
    ["Tax", tax],
  ] as const;
  return (
    <p className="flex shrink-0 flex-wrap justify-between gap-x-4 rounded-card border border-faint bg-card px-4 py-2.5 shadow-card in-data-card:rounded-none in-data-card:border-0 in-data-card:border-t in-data-card:shadow-none">
      <span className="font-semibold text-primary">Totals</span>
      <span>
        {parts.map(([label, sum]) => `${label} ${formatAmount(sum)} · `)}
        <strong className="text-primary">{formatAmount(total)}</strong>
      </span>
    </p>
  );
}
