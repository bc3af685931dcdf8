import type { LedgerEntry } from "@/contract/clients";
import type { Invoice } from "@/contract/invoices";
import type { Payment } from "@/contract/payments";
import { sumRupees } from "@/rules/invoices/money";

type BilledInvoice = Pick<
  Invoice,
  "id" | "billingOrgId" | "documentType" | "documentNumber" | "status" | "issueDate" | "totalPayable"
>;
type Receipt = Pick<Payment, "id" | "billingOrgId" | "documentNumber" | "paymentDate" | "method" | "amount">;

/** All invoices and payments of a client, from every year, newest first. */
interface ClientAccount {
  invoices: readonly BilledInvoice[];
  receipts: readonly Receipt[];
  /** Names by billing organisation id. */
  billingOrgs: ReadonlyMap<string, string>;
}

interface StatementOptions {
  /** The year in which the financial year starts: 2026 for April 2026 to March 2027. */
  fy: number;
  /** Undefined for a statement of all billing organisations together. */
  billingOrgId?: string;
}

type StatementLine = Omit<LedgerEntry, "billingOrg" | "balance">;

const invoiceToStatementLine = ({
  id,
  issueDate,
  documentNumber,
  billingOrgId,
  totalPayable,
}: BilledInvoice): StatementLine => ({
  id,
  date: issueDate,
  particulars: "Invoice",
  reference: documentNumber,
  billingOrgId,
  debit: totalPayable,
  credit: 0,
  sourceType: "invoice",
  sourceId: id,
});

const receiptToStatementLine = ({
  id,
  paymentDate,
  documentNumber,
  billingOrgId,
  method,
  amount,
}: Receipt): StatementLine => ({
  id,
  date: paymentDate,
  particulars: `Receipt (${method})`,
  reference: documentNumber,
  billingOrgId,
  debit: 0,
  credit: amount,
  sourceType: "payment",
  sourceId: id,
});

const balanceAfter = (balance: number, { debit, credit }: StatementLine) =>
  sumRupees([balance, debit, -credit]);

/** A client's statement for one financial year: the opening balance, then invoices and receipts by date. */
export function buildLedger(
  { invoices, receipts, billingOrgs }: ClientAccount,
  { fy, billingOrgId }: StatementOptions,
): LedgerEntry[] {
  const [firstDay, firstDayOfNextYear] = [`${fy}-04-01`, `${fy + 1}-04-01`];
  const lines = [
    ...receipts.map(receiptToStatementLine),
    ...invoices
      .filter(({ documentType, status }) => documentType === "invoice" && status !== "draft")
      .map(invoiceToStatementLine),
  ]
    .filter((line) => !billingOrgId || line.billingOrgId === billingOrgId)
    // Invoices come before receipts of the same day, and older ones before newer ones.
    .reverse()
    .sort((one, other) => (one.date < other.date ? -1 : Number(one.date > other.date)));

  let balance = lines.filter(({ date }) => date < firstDay).reduce(balanceAfter, 0);
  const billingOrgName = (id = "") => billingOrgs.get(id) ?? "";
  const openingEntry: LedgerEntry = {
    id: `opening-${fy}`,
    date: firstDay,
    particulars: "Opening balance",
    billingOrg: billingOrgName(billingOrgId),
    billingOrgId,
    // Zero, because the invoices and receipts of earlier years aren't part of this statement. Only their balance is.
    debit: 0,
    credit: 0,
    balance,
    sourceType: "opening",
  };
  const yearEntries = lines
    .filter(({ date }) => date >= firstDay && date < firstDayOfNextYear)
    .map((line) => {
      balance = balanceAfter(balance, line);
      return { ...line, billingOrg: billingOrgName(line.billingOrgId), balance };
    });
  return openingEntry.balance === 0 ? yearEntries : [openingEntry, ...yearEntries];
}
