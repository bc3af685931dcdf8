import { useMemo } from "react";
import type { Invoice } from "@/contract/invoices";
import type { Payment } from "@/contract/payments";
import type { SalesRevenueBreakdownRow } from "@/contract/salesAnalytics";
import { type GstRow, gstSummary } from "@/rules/reports/gstSummary";
import { daysOverdue } from "@/rules/reports/receivable";
import { useInvoices } from "@/ui/data/invoices";
import { usePayments } from "@/ui/data/payments";
import { type SalesFilter, useSalesAnalyticsDashboard } from "@/ui/data/salesAnalytics";
import { useToday } from "@/ui/kit/useToday";
import { type BillingRow, useBillingRows } from "@/ui/modules/invoices/useBillingList";
import type { Loaded } from "@/ui/modules/reports/report";

const dayOfInvoice = ({ issueDate }: Invoice) => issueDate;
const dayOfReceipt = ({ paymentDate }: Payment) => paymentDate;

const isIn =
  ({ fy, billingOrgId }: SalesFilter) =>
  (row: BillingRow<{ billingOrgId: string }>) =>
    row.financialYear === String(fy) && (!billingOrgId || row.billingOrgId === billingOrgId);

export interface SalesDocument extends BillingRow<Invoice> {
  /** The number of the tax invoice made from a proforma, perhaps in a later year. */
  convertedTo?: string;
  daysOverdue: number;
}

/** The proformas and tax invoices of a year that a report is about, the last written first. */
export const documentsThat =
  (belongs: (invoice: Invoice) => boolean = () => true) =>
  (part: SalesFilter): Loaded<SalesDocument> => {
    const query = useInvoices();
    const invoices = useBillingRows(query.data, dayOfInvoice);
    const today = useToday();
    const rows = useMemo(() => {
      const madeFrom = new Map(
        invoices?.map((invoice) => [invoice.convertedFromProformaId, invoice.documentNumber]),
      );
      return (invoices ?? [])
        .filter(isIn(part))
        .filter(belongs)
        .map((invoice) => ({
          convertedTo: madeFrom.get(invoice.id),
          daysOverdue: daysOverdue(invoice.dueDate, today),
          ...invoice,
        }));
    }, [invoices, part, today]);
    return { rows, query };
  };

const allDocuments = documentsThat();

/** All of them by the day that stands on them, the latest first: some are dated back. */
export function useDocumentsByDate(part: SalesFilter): Loaded<SalesDocument> {
  const { rows, query } = allDocuments(part);
  const sorted = useMemo(
    () => [...rows].sort((one, other) => other.issueDate.localeCompare(one.issueDate)),
    [rows],
  );
  return { rows: sorted, query };
}

export type Receipt = BillingRow<Payment>;

export function useReceipts(part: SalesFilter): Loaded<Receipt> {
  const query = usePayments();
  const receipts = useBillingRows(query.data, dayOfReceipt);
  const rows = useMemo(() => (receipts ?? []).filter(isIn(part)), [receipts, part]);
  return { rows, query };
}

export function useGst(part: SalesFilter): Loaded<GstRow> {
  const query = useInvoices();
  const invoices = useBillingRows(query.data, dayOfInvoice);
  const rows = useMemo(() => gstSummary((invoices ?? []).filter(isIn(part))), [invoices, part]);
  return { rows, query };
}

export type Revenue = SalesRevenueBreakdownRow & { id: string };

export const revenueBy =
  (breakdown: "revenueByClient" | "revenueByTeamMember") =>
  (part: SalesFilter): Loaded<Revenue> => {
    const query = useSalesAnalyticsDashboard(part);
    const rows = (query.data?.[breakdown] ?? []).map((row) => ({ ...row, id: row.id ?? "" }));
    return { rows, query };
  };
