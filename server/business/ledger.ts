import type { LedgerEntry } from "@/contract/clients";
import type { Invoice } from "@/contract/invoices";
import type { Payment } from "@/contract/payments";
import { sumOf } from "@/rules/invoices/money";

type BilledInvoice = Pick<
  Invoice,
  "id" | "billingOrgId" | "documentType" | "documentNumber" | "status" | "issueDate" | "totalPayable"
>;
type Receipt = Pick<Payment, "id" | "billingOrgId" | "documentNumber" | "paymentDate" | "method" | "amount">;

/** All that a client was billed and has paid, of every year, the newest first. */
interface Account {
  invoices: readonly BilledInvoice[];
  receipts: readonly Receipt[];
  /** What each billing organisation is called, by its id. */
  billingOrgs: ReadonlyMap<string, string>;
}

interface Statement {
  /** The financial year by its first year. */
  fy: number;
  /** Without it the statement is that of all organisations together. */
  billingOrgId?: string;
}

type Line = Omit<LedgerEntry, "billingOrg" | "balance">;

const invoiceLine = ({ id, issueDate, documentNumber, billingOrgId, totalPayable }: BilledInvoice): Line => ({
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

const receiptLine = ({ id, paymentDate, documentNumber, billingOrgId, method, amount }: Receipt): Line => ({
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

const owedAfter = (balance: number, { debit, credit }: Line) => sumOf([balance, debit, -credit]);

/** A client's statement of one financial year: what he owed when it began, then each invoice and receipt by its day. */
export function ledgerOf(
  { invoices, receipts, billingOrgs }: Account,
  { fy, billingOrgId }: Statement,
): LedgerEntry[] {
  const [firstDay, nextYear] = [`${fy}-04-01`, `${fy + 1}-04-01`];
  const lines = [
    ...receipts.map(receiptLine),
    ...invoices
      .filter(({ documentType, status }) => documentType === "invoice" && status !== "draft")
      .map(invoiceLine),
  ]
    .filter((line) => !billingOrgId || line.billingOrgId === billingOrgId)
    // A day reads from its first invoice to its last receipt.
    .reverse()
    .sort((one, other) => (one.date < other.date ? -1 : Number(one.date > other.date)));

  let balance = lines.filter(({ date }) => date < firstDay).reduce(owedAfter, 0);
  const nameOf = (id = "") => billingOrgs.get(id) ?? "";
  const opening: LedgerEntry = {
    id: `opening-${fy}`,
    date: firstDay,
    particulars: "Opening balance",
    billingOrg: nameOf(billingOrgId),
    billingOrgId,
    // It was billed and paid in other years.
    debit: 0,
    credit: 0,
    balance,
    sourceType: "opening",
  };
  const ofTheYear = lines
    .filter(({ date }) => date >= firstDay && date < nextYear)
    .map((line) => {
      balance = owedAfter(balance, line);
      return { ...line, billingOrg: nameOf(line.billingOrgId), balance };
    });
  return opening.balance === 0 ? ofTheYear : [opening, ...ofTheYear];
}
