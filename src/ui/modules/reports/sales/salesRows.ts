import { useMemo } from "react";
import type { Invoice } from "@/contract/invoices";
import type { Payment } from "@/contract/payments";
import type { SalesRevenueBreakdownRow } from "@/contract/salesAnalytics";
import { type GstRow, sumGstByRate } from "@/rules/reports/gstSummary";
import { daysOverdue } from "@/rules/reports/receivable";
import { useInvoices } from "@/ui/data/invoices";
import { usePayments } from "@/ui/data/payments";
import { type SalesFilter, useSalesAnalyticsDashboard } from "@/ui/data/salesAnalytics";
import { useToday } from "@/ui/kit/useToday";
import { type BillingRow, useBillingRows } from "@/ui/modules/invoices/useBillingList";
import type { ReportData } from "@/ui/modules/reports/createTableReport";

const getInvoiceDate = ({ issueDate }: Invoice) => issueDate;
const getReceiptDate = ({ paymentDate }: Payment) => paymentDate;

const matchesSalesFilter =
  ({ fy, billingOrgId }: SalesFilter) =>
  (row: BillingRow<{ billingOrgId: string }>) =>
    row.financialYear === String(fy) && (!billingOrgId || row.billingOrgId === billingOrgId);

export interface SalesDocument extends BillingRow<Invoice> {
  /** The number of the tax invoice that was created from this proforma invoice. */
  convertedTo?: string;
  daysOverdue: number;
}

/** Creates the hook for a report's proforma and tax invoices. They are sorted by creation, newest first. */
export const createUseDocuments =
  (isIncluded: (invoice: Invoice) => boolean = () => true) =>
  (salesFilter: SalesFilter): ReportData<SalesDocument> => {
    const query = useInvoices();
    const invoices = useBillingRows(query.data, getInvoiceDate);
    const today = useToday();
    const rows = useMemo(() => {
      const invoiceNumbers = new Map(
        invoices?.map((invoice) => [invoice.convertedFromProformaId, invoice.documentNumber]),
      );
      return (invoices ?? [])
        .filter(matchesSalesFilter(salesFilter))
        .filter(isIncluded)
        .map((invoice) => ({
          convertedTo: invoiceNumbers.get(invoice.id),
          daysOverdue: daysOverdue(invoice.dueDate, today),
          ...invoice,
        }));
    }, [invoices, salesFilter, today]);
    return { rows, query };
  };

const useAllDocuments = createUseDocuments();

/** Returns all invoices, sorted by issue date, latest first. The issue date may be earlier than the creation. */
export function useDocumentsByDate(salesFilter: SalesFilter): ReportData<SalesDocument> {
  const { rows, query } = useAllDocuments(salesFilter);
  const sortedRows = useMemo(
    () => [...rows].sort((first, second) => second.issueDate.localeCompare(first.issueDate)),
    [rows],
  );
  return { rows: sortedRows, query };
}

export type Receipt = BillingRow<Payment>;

export function useReceipts(salesFilter: SalesFilter): ReportData<Receipt> {
  const query = usePayments();
  const receipts = useBillingRows(query.data, getReceiptDate);
  const rows = useMemo(
    () => (receipts ?? []).filter(matchesSalesFilter(salesFilter)),
    [receipts, salesFilter],
  );
  return { rows, query };
}

export function useGstRows(salesFilter: SalesFilter): ReportData<GstRow> {
  const query = useInvoices();
  const invoices = useBillingRows(query.data, getInvoiceDate);
  const rows = useMemo(
    () => sumGstByRate((invoices ?? []).filter(matchesSalesFilter(salesFilter))),
    [invoices, salesFilter],
  );
  return { rows, query };
}

export type RevenueRow = SalesRevenueBreakdownRow & { id: string };

export const createUseRevenueRows =
  (breakdown: "revenueByClient" | "revenueByTeamMember") =>
  (salesFilter: SalesFilter): ReportData<RevenueRow> => {
    const query = useSalesAnalyticsDashboard(salesFilter);
    const rows = (query.data?.[breakdown] ?? []).map((row) => ({ ...row, id: row.id ?? "" }));
    return { rows, query };
  };
