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

function allocate({ whole }: Firm, receipt: PaymentRecord, allocations: PaymentRecord["allocations"]) {
  const invoiceIds = [...new Set(allocations.map(({ invoiceId }) => invoiceId))];
  return whole.write("payments", { ...receipt, allocations, invoiceIds });
}

/** What a client has paid an organisation in advance, the first received first. */
export const advancesOf = ({ whole }: Firm, { clientId, billingOrgId }: Parties): PaymentRecord[] =>
  whole
    // An organisation's are too many to look through.
    .list("payments", { clientId })
    .filter((receipt) => receipt.billingOrgId === billingOrgId && unallocatedOf(receipt) > 0)
    .sort(firstReceived);

/** Pays invoices one after another with what their client has paid in advance. Answers the ids of those that got some. */
export function payFromAdvances(
  firm: Firm,
  advances: readonly PaymentRecord[],
  owed: readonly Invoice[],
): ReadonlySet<string> {
  const paid = new Set<string>();
  const unpaid = owed.map(({ id, documentNumber, balance }) => ({ id, documentNumber, balance }));
  for (const receipt of advances) {
    let left = unallocatedOf(receipt);
    let { allocations } = receipt;
    while (left > 0 && unpaid.length > 0) {
      const [next] = unpaid;
      const amount = Math.min(left, next.balance);
      left = toPaisa(left - amount);
      next.balance = toPaisa(next.balance - amount);
      if (next.balance === 0) unpaid.shift();
      paid.add(next.id);
      // Of one receipt an invoice has one part, also when it was raised since: it is given back as a whole.
      const before = allocations.find((each) => each.isAutomatic && each.invoiceId === next.id);
      const amountApplied = toPaisa((before?.amountApplied ?? 0) + amount);
      const taken = { id: randomUUID(), invoiceId: next.id, amountApplied, isAutomatic: true };
      allocations = [...allocations.filter((each) => each !== before), taken];
      const summary = `applied ${inRupees(amount)} of the advance ${receipt.documentNumber} to ${next.documentNumber}`;
      firm.log("invoices", firm.need("invoices", next.id), { happened: "advanceApplied", summary });
    }
    // Written once, since all receipts of the firm are read anew after it.
    if (allocations !== receipt.allocations) allocate(firm, receipt, allocations);
  }
  return paid;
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

/**
 * Makes an advance again of what an invoice took, or of as much as it has too much. Answers the receipts that have it, the
 * first received first.
 */
export function giveBack(firm: Firm, invoice: InvoiceRecord, tooMuch = Infinity): PaymentRecord[] {
  const advances: PaymentRecord[] = [];
  let left = tooMuch;
  for (const { receipt, taken } of takenBy(firm, invoice.id)) {
    const given = Math.min(left, taken.amountApplied);
    if (given <= 0) break;
    left = toPaisa(left - given);
    const others = receipt.allocations.filter((allocation) => allocation !== taken);
    const amountApplied = toPaisa(taken.amountApplied - given);
    const kept = amountApplied > 0 ? [...others, { ...taken, amountApplied }] : others;
    advances.unshift(allocate(firm, receipt, kept));
    const summary = `gave ${inRupees(given)} of ${invoice.documentNumber} back to the advance ${receipt.documentNumber}`;
    firm.log("invoices", invoice, { happened: "advanceGivenBack", summary });
  }
  return advances;
}
