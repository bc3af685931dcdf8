import { randomUUID } from "node:crypto";
import type { Firm } from "@server/store/firm";
import type { InvoiceRecord, PaymentRecord } from "@server/store/tables/invoices";
import type { Invoice } from "@/contract/invoices";
import type { Payment } from "@/contract/payments";
import { toPaisa } from "@/contract/rupees";
import { sumOf } from "@/rules/invoices/money";
import { inRupees } from "./rupees";

/** The part of a receipt that settles no document. */
export const unallocatedOf = ({ amount, allocations }: Pick<Payment, "amount" | "allocations">): number =>
  toPaisa(amount - sumOf(allocations.map(({ amountApplied }) => amountApplied)));

export type Parties = Pick<Invoice, "clientId" | "billingOrgId">;

const firstReceived = (one: PaymentRecord, other: PaymentRecord): number =>
  one.paymentDate.localeCompare(other.paymentDate) || one.createdAt.localeCompare(other.createdAt);

function allocate({ whole }: Firm, receipt: PaymentRecord, allocations: PaymentRecord["allocations"]): void {
  const invoiceIds = [...new Set(allocations.map(({ invoiceId }) => invoiceId))];
  whole.write("payments", { ...receipt, allocations, invoiceIds });
}

/** What a client has paid an organisation in advance, the first received first. */
export const advancesOf = ({ whole }: Firm, { clientId, billingOrgId }: Parties): PaymentRecord[] =>
  whole
    .list("payments", { clientId, billingOrgId })
    .filter((receipt) => unallocatedOf(receipt) > 0)
    .sort(firstReceived);

/** Pays an invoice with what its client has paid in advance. */
export function payFromAdvances(firm: Firm, invoice: Invoice): void {
  const { id: invoiceId, documentNumber } = invoice;
  let left = invoice.balance;
  for (const receipt of advancesOf(firm, invoice)) {
    const amountApplied = Math.min(left, unallocatedOf(receipt));
    if (amountApplied <= 0) return;
    left = toPaisa(left - amountApplied);
    const taken = { id: randomUUID(), invoiceId, amountApplied, isAutomatic: true };
    allocate(firm, receipt, [...receipt.allocations, taken]);
    const summary = `applied ${inRupees(amountApplied)} of the advance ${receipt.documentNumber} to ${documentNumber}`;
    firm.log("invoices", firm.need("invoices", invoiceId), { happened: "advanceApplied", summary });
  }
}

/** What an invoice took from advances, the last received first. */
const takenBy = ({ whole }: Firm, invoiceId: string) =>
  [...whole.list("payments", { invoiceIds: invoiceId })]
    .sort(firstReceived)
    .reverse()
    .flatMap((receipt) => {
      const taken = receipt.allocations.find((each) => each.isAutomatic && each.invoiceId === invoiceId);
      return taken ? { receipt, taken } : [];
    });

export const paidFromAdvances = (firm: Firm, invoiceId: string): number =>
  sumOf(takenBy(firm, invoiceId).map(({ taken }) => taken.amountApplied));

/** Makes an advance again of what an invoice took, or of as much as it has too much. */
export function giveBack(firm: Firm, invoice: InvoiceRecord, tooMuch = Infinity): void {
  let left = tooMuch;
  for (const { receipt, taken } of takenBy(firm, invoice.id)) {
    const given = Math.min(left, taken.amountApplied);
    if (given <= 0) return;
    left = toPaisa(left - given);
    const others = receipt.allocations.filter((allocation) => allocation !== taken);
    const amountApplied = toPaisa(taken.amountApplied - given);
    allocate(firm, receipt, amountApplied > 0 ? [...others, { ...taken, amountApplied }] : others);
    const summary = `gave ${inRupees(given)} of ${invoice.documentNumber} back to the advance ${receipt.documentNumber}`;
    firm.log("invoices", invoice, { happened: "advanceGivenBack", summary });
  }
}
