import { randomUUID } from "node:crypto";
import type { Firm } from "@server/store/firm";
import type { InvoiceRecord, PaymentRecord } from "@server/store/tables/invoices";
import type { Invoice } from "@/contract/invoices";
import type { Payment } from "@/contract/payments";
import { roundToPaise } from "@/contract/rupees";
import { sumRupees } from "@/rules/invoices/money";
import { formatRupees } from "./rupees";

export const unallocatedAmount = ({ amount, allocations }: Pick<Payment, "amount" | "allocations">): number =>
  roundToPaise(amount - sumRupees(allocations.map(({ amountApplied }) => amountApplied)));

export type ClientAndBillingOrg = Pick<Invoice, "clientId" | "billingOrgId">;

const compareByPaymentDate = (one: PaymentRecord, other: PaymentRecord): number =>
  one.paymentDate.localeCompare(other.paymentDate) || one.createdAt.localeCompare(other.createdAt);

function saveAllocations(
  { unrestricted }: Firm,
  receipt: PaymentRecord,
  allocations: PaymentRecord["allocations"],
) {
  const invoiceIds = [...new Set(allocations.map(({ invoiceId }) => invoiceId))];
  return unrestricted.write("payments", { ...receipt, allocations, invoiceIds });
}

/** Payments of a client to a billing organisation that aren't fully allocated yet, oldest first. */
export const listAdvances = (
  { unrestricted }: Firm,
  { clientId, billingOrgId }: ClientAndBillingOrg,
): PaymentRecord[] =>
  unrestricted
    // Search by client, because a billing organisation has far more payments than a client.
    .list("payments", { clientId })
    .filter((receipt) => receipt.billingOrgId === billingOrgId && unallocatedAmount(receipt) > 0)
    .sort(compareByPaymentDate);

/**
 * Allocates advances to `unpaidInvoices`, in order. Returns the ids of the invoices that were paid at least in part.
 */
export function payInvoicesFromAdvances(
  firm: Firm,
  advances: readonly PaymentRecord[],
  unpaidInvoices: readonly Invoice[],
): ReadonlySet<string> {
  const paidInvoiceIds = new Set<string>();
  const remainingInvoices = unpaidInvoices.map(({ id, documentNumber, balance }) => ({
    id,
    documentNumber,
    balance,
  }));
  for (const receipt of advances) {
    let remainingAmount = unallocatedAmount(receipt);
    let { allocations } = receipt;
    while (remainingAmount > 0 && remainingInvoices.length > 0) {
      const [invoice] = remainingInvoices;
      const amount = Math.min(remainingAmount, invoice.balance);
      remainingAmount = roundToPaise(remainingAmount - amount);
      invoice.balance = roundToPaise(invoice.balance - amount);
      if (invoice.balance === 0) remainingInvoices.shift();
      paidInvoiceIds.add(invoice.id);
      // Merge with an earlier automatic allocation, so that a payment has only one per invoice.
      const existingAllocation = allocations.find(
        (each) => each.isAutomatic && each.invoiceId === invoice.id,
      );
      const amountApplied = roundToPaise((existingAllocation?.amountApplied ?? 0) + amount);
      const newAllocation = { id: randomUUID(), invoiceId: invoice.id, amountApplied, isAutomatic: true };
      allocations = [...allocations.filter((each) => each !== existingAllocation), newAllocation];
      const summary = `applied ${formatRupees(amount)} of the advance ${receipt.documentNumber} to ${invoice.documentNumber}`;
      firm.log("invoices", firm.getOrThrow("invoices", invoice.id), { happened: "advanceApplied", summary });
    }
    // Save each payment only once, because every save makes the server read all payments of the firm again.
    if (allocations !== receipt.allocations) saveAllocations(firm, receipt, allocations);
  }
  return paidInvoiceIds;
}

/** The automatic allocations to an invoice with their payments, newest payment first. */
const listAutomaticAllocations = ({ unrestricted }: Firm, invoiceId: string) =>
  [...unrestricted.list("payments", { invoiceIds: invoiceId })]
    .sort(compareByPaymentDate)
    .reverse()
    .flatMap((receipt) => {
      const automaticAllocation = receipt.allocations.find(
        (each) => each.isAutomatic && each.invoiceId === invoiceId,
      );
      return automaticAllocation ? { receipt, automaticAllocation } : [];
    });

export const amountPaidFromAdvances = (firm: Firm, invoiceId: string): number =>
  sumRupees(
    listAutomaticAllocations(firm, invoiceId).map(
      ({ automaticAllocation }) => automaticAllocation.amountApplied,
    ),
  );

/**
 * Undoes the automatic allocations to an invoice, or only `maxAmount` rupees of them. Returns the changed payments,
 * oldest first.
 */
export function returnToAdvances(firm: Firm, invoice: InvoiceRecord, maxAmount = Infinity): PaymentRecord[] {
  const advances: PaymentRecord[] = [];
  let remainingAmount = maxAmount;
  for (const { receipt, automaticAllocation } of listAutomaticAllocations(firm, invoice.id)) {
    const returnedAmount = Math.min(remainingAmount, automaticAllocation.amountApplied);
    if (returnedAmount <= 0) break;
    remainingAmount = roundToPaise(remainingAmount - returnedAmount);
    const others = receipt.allocations.filter((allocation) => allocation !== automaticAllocation);
    const amountApplied = roundToPaise(automaticAllocation.amountApplied - returnedAmount);
    const remainingAllocations =
      amountApplied > 0 ? [...others, { ...automaticAllocation, amountApplied }] : others;
    advances.unshift(saveAllocations(firm, receipt, remainingAllocations));
    const summary = `returned ${formatRupees(returnedAmount)} from ${invoice.documentNumber} to the advance ${receipt.documentNumber}`;
    firm.log("invoices", invoice, { happened: "advanceGivenBack", summary });
  }
  return advances;
}
