import { type GstRow, gstTotals } from "@/rules/reports/gstSummary";
import { isReceivable } from "@/rules/reports/receivable";
import type { SalesFilter } from "@/ui/data/salesAnalytics";
import { formatAmount } from "@/ui/kit/numbers";
import { amountColumn, badgeColumn, CodeText } from "@/ui/kit/tables/columns";
import { DOCUMENT_LABEL } from "@/ui/modules/invoices/documents";
import { InvoiceStatusBadge, invoiceStatusLabel } from "@/ui/modules/invoices/InvoiceStatusBadge";
import { openInvoice } from "@/ui/modules/invoices/openInvoice";
import { type Loaded, type Report, reportOf } from "@/ui/modules/reports/report";
import {
  amount,
  badge,
  code,
  date,
  name,
  type ReportColumn,
  words,
} from "@/ui/modules/reports/reportColumns";
import type { SalesReportId } from "@/ui/navigation/views";
import {
  documentsThat,
  type Receipt,
  type Revenue,
  revenueBy,
  type SalesDocument,
  useDocumentsByDate,
  useGst,
  useReceipts,
} from "./salesRows";

/** For a table of amounts alone, which share its width. */
const shared = <Row,>(...column: Parameters<typeof amount<Row>>) => ({ ...amount(...column), grows: true });

const documentNumber = { ...code<SalesDocument>("Doc No.", (row) => row.documentNumber), pinned: true };
const client = {
  ...words<{ clientName?: string }>("Client", (row) => row.clientName),
  width: 210,
  exported: (row: { clientName?: string }) => row.clientName ?? "—",
};
const billingOrg = {
  ...words<{ billingOrgName?: string }>("Billing Org", (row) => row.billingOrgName),
  exported: (row: { billingOrgName?: string }) => row.billingOrgName ?? "—",
};
const issueDate = date<SalesDocument>("Issue Date", (row) => row.issueDate);
const total = amount<SalesDocument>("Total", (row) => row.totalPayable);

const kindOf = ({ documentType }: SalesDocument) => DOCUMENT_LABEL[documentType];
const statusOf = ({ status }: SalesDocument) => invoiceStatusLabel(status);

const DOCUMENT_COLUMNS: ReportColumn<SalesDocument>[] = [
  documentNumber,
  { ...badge("Type", kindOf, () => "neutral"), exported: (row) => row.documentType },
  client,
  billingOrg,
  issueDate,
  {
    header: "Status",
    width: 130,
    cell: ({ status }) => <InvoiceStatusBadge status={status} />,
    exported: statusOf,
  },
  total,
];

const NO_INVOICES = { title: "No rows", description: "No invoices match this range." };
const NO_REVENUE = { title: "No data", description: "No billed revenue in this range." };

const revenueReport = (title: string, header: string, useRows: (part: SalesFilter) => Loaded<Revenue>) =>
  reportOf<Revenue, SalesFilter>({
    title,
    useRows,
    columns: [
      name<Revenue>(header, ({ label }) => label),
      amount<Revenue>("Revenue", ({ revenue }) => revenue),
    ],
    empty: NO_REVENUE,
  });

// Reports -----------------------------------------------------------------------------------------------------------

export const SALES_REPORTS: Record<SalesReportId, Report<SalesFilter>> = {
  masterSales: reportOf<SalesDocument, SalesFilter>({
    title: "Master Sales",
    useRows: documentsThat(),
    columns: DOCUMENT_COLUMNS,
    empty: NO_INVOICES,
    onRowClick: openInvoice,
  }),
  proformaInvoiceReport: reportOf<SalesDocument, SalesFilter>({
    title: "Proforma Invoice Report",
    useRows: documentsThat(({ documentType }) => documentType === "proforma"),
    columns: [
      ...DOCUMENT_COLUMNS,
      badgeColumn(
        "Converted",
        ({ convertedTo }) => convertedTo,
        () => "success",
        { width: 160 },
      ),
    ],
    empty: NO_INVOICES,
    onRowClick: openInvoice,
  }),
  proposal: reportOf<SalesDocument, SalesFilter>({
    title: "Proposal",
    useRows: documentsThat(
      ({ documentType, status }) => documentType === "proforma" && ["draft", "sent"].includes(status),
    ),
    columns: DOCUMENT_COLUMNS,
    empty: NO_INVOICES,
    onRowClick: openInvoice,
  }),
  receivable: reportOf<SalesDocument, SalesFilter>({
    title: "Receivable",
    useRows: documentsThat(isReceivable),
    columns: [
      documentNumber,
      client,
      billingOrg,
      date("Due Date", (row) => row.dueDate),
      total,
      amount("Paid", (row) => row.amountPaid),
      {
        ...amountColumn<SalesDocument>("Balance", (row) => row.balance),
        cell: ({ balance }) => (
          <span className="text-danger">
            <CodeText>{formatAmount(balance)}</CodeText>
          </span>
        ),
        exported: (row) => row.balance,
      },
      {
        ...badgeColumn<SalesDocument>(
          "Days Overdue",
          ({ daysOverdue: days }) => (days > 0 ? `${days}d` : null),
          () => "danger",
        ),
        exported: (row) => row.daysOverdue,
      },
    ],
    empty: { title: "No outstanding invoices", description: "Nothing receivable in this range." },
    onRowClick: openInvoice,
  }),
  paymentReceived: reportOf<Receipt, SalesFilter>({
    title: "Payment Received",
    useRows: useReceipts,
    columns: [
      { ...code("Receipt No.", (row) => row.documentNumber), pinned: true },
      date("Date", (row) => row.paymentDate),
      client,
      billingOrg,
      { ...words("Method", (row) => row.method), width: 120 },
      words("Reference", (row) => row.referenceNumber),
      amount("Amount", (row) => row.amount),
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
        exported: (row) => row.unallocatedAmount,
      },
    ],
    empty: { title: "No payments", description: "No payments recorded in this range." },
  }),
  invoiceConsolidate: reportOf<SalesDocument, SalesFilter>({
    title: "Invoice Consolidate",
    useRows: useDocumentsByDate,
    columns: [
      badge("Source", kindOf, () => "neutral"),
      documentNumber,
      client,
      billingOrg,
      issueDate,
      words("Status", statusOf),
      total,
    ],
    empty: { title: "No rows", description: "No billing documents in this range." },
    onRowClick: openInvoice,
  }),
  salesByClient: revenueReport("Sales By Client", "Client", revenueBy("revenueByClient")),
  revenueByUser: revenueReport("Revenue By User", "Team Member", revenueBy("revenueByTeamMember")),
  gstReport: reportOf<GstRow, SalesFilter>({
    title: "GST Report",
    useRows: useGst,
    columns: [
      { ...code("Tax Rate", (row) => row.id), pinned: true, width: 100 },
      shared("Taxable Amount", (row) => row.taxable),
      shared("SGST", (row) => row.sgst),
      shared("CGST", (row) => row.cgst),
      shared("Total Tax", (row) => row.tax),
      shared("Total Incl. Tax", (row) => row.total),
    ],
    empty: { title: "No data", description: "No taxable invoices in this range." },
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
