import { FileSpreadsheet } from "lucide-react";
import type { ReactNode } from "react";
import { type GstRow, gstTotals } from "@/rules/reports/gstSummary";
import { isReceivable } from "@/rules/reports/receivable";
import type { SalesPart } from "@/ui/data/salesAnalytics";
import { EmptyState } from "@/ui/kit/EmptyState";
import { formatAmount } from "@/ui/kit/numbers";
import {
  amountColumn,
  badgeColumn,
  codeColumn,
  dateColumn,
  nameColumn,
  textColumn,
} from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { DOCUMENT_LABEL } from "@/ui/modules/invoices/documents";
import { InvoiceStatusBadge, invoiceStatusLabel } from "@/ui/modules/invoices/InvoiceStatusBadge";
import { openInvoice } from "@/ui/modules/invoices/openInvoice";
import type { CsvFile } from "@/ui/modules/reports/ExportCsvButton";
import type { SalesReportId } from "@/ui/navigation/views";
import { QueryState } from "@/ui/records/QueryState";
import {
  documentsThat,
  type Loaded,
  type Receipt,
  type Revenue,
  revenueBy,
  type SalesDocument,
  useDocumentsByDate,
  useGst,
  useReceipts,
} from "./salesRows";

type Cell = string | number;
/** A column with what the exported file has in it. Without that it is only shown. */
type ReportColumn<Row> = TableColumn<Row> & { exported?: (row: Row) => Cell };

interface Definition<Row> {
  title: string;
  useRows: (part: SalesPart) => Loaded<Row>;
  columns: ReportColumn<Row>[];
  empty: { title: string; description: string };
  onRowClick?: (row: Row) => void;
  totals?: (rows: readonly Row[]) => ReactNode;
}

interface SalesReport {
  title: string;
  useReport: (part: SalesPart) => { content: ReactNode; file: CsvFile; isLoaded: boolean };
}

function salesReport<Row extends { id: string }>({
  title,
  useRows,
  columns,
  empty,
  onRowClick,
  totals,
}: Definition<Row>): SalesReport {
  const exported = columns.flatMap(({ header, exported }) => (exported ? { header, exported } : []));
  return {
    title,
    useReport: (part) => {
      const { rows, query } = useRows(part);
      return {
        isLoaded: query.data !== undefined,
        file: {
          name: `${title.replaceAll(" ", "-")}.csv`,
          table: () => [
            exported.map(({ header }) => header),
            ...rows.map((row) => exported.map((column) => column.exported(row))),
          ],
        },
        content: (
          <>
            <DataTable
              key={`${part.fy} ${part.billingOrgId}`}
              columns={columns}
              data={rows}
              fillHeight
              onRowClick={onRowClick}
              emptyState={
                <QueryState query={query} what="report">
                  <EmptyState icon={FileSpreadsheet} {...empty} />
                </QueryState>
              }
            />
            {rows.length > 0 && totals?.(rows)}
          </>
        ),
      };
    },
  };
}

// Columns -----------------------------------------------------------------------------------------------------------

type Value<Row, Kind> = (row: Row) => Kind;

const words = <Row,>(header: string, text: Value<Row, string | undefined>): ReportColumn<Row> => ({
  ...textColumn(header, text),
  exported: (row) => text(row) ?? "—",
});
const code = <Row,>(header: string, text: Value<Row, string>): ReportColumn<Row> => ({
  ...codeColumn(header, text, { pinned: true }),
  exported: text,
});
const date = <Row,>(header: string, day: Value<Row, string>): ReportColumn<Row> => ({
  ...dateColumn(header, day),
  exported: day,
});
const amount = <Row,>(header: string, rupees: Value<Row, number>): ReportColumn<Row> => ({
  ...amountColumn(header, rupees),
  exported: rupees,
});

/** For a table of amounts alone, which share its width. */
const shared = <Row,>(...column: Parameters<typeof amount<Row>>) => ({ ...amount(...column), grows: true });

const documentNumber = code<SalesDocument>("Doc No.", (row) => row.documentNumber);
const client = {
  ...words<{ clientName?: string }>("Client", (row) => row.clientName),
  width: 210,
};
const billingOrg = words<{ billingOrgName?: string }>("Billing Org", (row) => row.billingOrgName);
const issueDate = date<SalesDocument>("Issue Date", (row) => row.issueDate);
const total = amount<SalesDocument>("Total", (row) => row.totalPayable);

const kindOf = ({ documentType }: SalesDocument) => DOCUMENT_LABEL[documentType];
const statusOf = ({ status }: SalesDocument) => invoiceStatusLabel(status);

const DOCUMENT_COLUMNS: ReportColumn<SalesDocument>[] = [
  documentNumber,
  { ...badgeColumn("Type", kindOf, () => "neutral"), exported: (row) => row.documentType },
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

const revenueReport = (title: string, header: string, useRows: Definition<Revenue>["useRows"]) =>
  salesReport<Revenue>({
    title,
    useRows,
    columns: [
      { ...nameColumn<Revenue>(header, ({ label }) => label), exported: ({ label }) => label },
      amount<Revenue>("Revenue", ({ revenue }) => revenue),
    ],
    empty: NO_REVENUE,
  });

// Reports -----------------------------------------------------------------------------------------------------------

export const SALES_REPORTS: Record<SalesReportId, SalesReport> = {
  masterSales: salesReport<SalesDocument>({
    title: "Master Sales",
    useRows: documentsThat(),
    columns: DOCUMENT_COLUMNS,
    empty: NO_INVOICES,
    onRowClick: openInvoice,
  }),
  proformaInvoiceReport: salesReport<SalesDocument>({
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
  proposal: salesReport<SalesDocument>({
    title: "Proposal",
    useRows: documentsThat(
      ({ documentType, status }) => documentType === "proforma" && ["draft", "sent"].includes(status),
    ),
    columns: DOCUMENT_COLUMNS,
    empty: NO_INVOICES,
    onRowClick: openInvoice,
  }),
  receivable: salesReport<SalesDocument>({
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
          <span className="font-mono text-danger text-small">{formatAmount(balance)}</span>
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
  paymentReceived: salesReport<Receipt>({
    title: "Payment Received",
    useRows: useReceipts,
    columns: [
      code("Receipt No.", (row) => row.documentNumber),
      date("Date", (row) => row.paymentDate),
      client,
      billingOrg,
      { ...words("Method", (row) => row.method), width: 120 },
      { ...words("Reference", (row) => row.referenceNumber), exported: (row) => row.referenceNumber ?? "" },
      amount("Amount", (row) => row.amount),
      {
        ...amountColumn<Receipt>("Advance", (row) => row.unallocatedAmount || null),
        cell: ({ unallocatedAmount }) =>
          unallocatedAmount > 0 ? (
            <span className="font-mono text-small text-warning">{formatAmount(unallocatedAmount)}</span>
          ) : (
            "—"
          ),
        exported: (row) => row.unallocatedAmount,
      },
    ],
    empty: { title: "No payments", description: "No payments recorded in this range." },
  }),
  invoiceConsolidate: salesReport<SalesDocument>({
    title: "Invoice Consolidate",
    useRows: useDocumentsByDate,
    columns: [
      { ...badgeColumn("Source", kindOf, () => "neutral"), exported: kindOf },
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
  gstReport: salesReport<GstRow>({
    title: "GST Report",
    useRows: useGst,
    columns: [
      code("Tax Rate", (row) => row.id),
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
