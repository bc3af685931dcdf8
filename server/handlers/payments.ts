import { randomUUID } from "node:crypto";
import { defineHandlers } from "@server/api/defineHandlers";
import { amountPaidFromAdvances, returnToAdvances, unallocatedAmount } from "@server/business/advances";
import { checkBankAccount } from "@server/business/billingOrgs";
import { nextDocumentNumber } from "@server/business/documentNumbers";
import {
  describeInvoice,
  describeInvoices,
  invoiceAndProformaIds,
  payClientInvoicesFromAdvances,
  updateStoredPartiesAndTaskBilling,
} from "@server/business/invoices";
import { formatRupees } from "@server/business/rupees";
import { checkDates } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import { memoize } from "@server/store/memoize";
import { refuseField } from "@server/store/refusal";
import type { PaymentRecord } from "@server/store/tables/invoices";
import type { Invoice } from "@/contract/invoices";
import type { Payment, PaymentAllocation, paymentOperations } from "@/contract/payments";
import { roundToPaise } from "@/contract/rupees";
import { sumRupees } from "@/rules/invoices/money";

const toPayment = memoize(
  (
    { invoiceIds: _, ...payment }: PaymentRecord,
    clientName: string | undefined,
    billingOrgName: string | undefined,
  ): Payment => ({
    clientName,
    billingOrgName,
    unallocatedAmount: unallocatedAmount(payment),
    ...payment,
  }),
);

function describePayments(firm: Firm, payments: readonly PaymentRecord[]): Payment[] {
  const clientNames = firm.namesById("clients");
  const billingOrgNames = firm.namesById("billingOrgs");
  return payments.map((payment) =>
    toPayment(payment, clientNames.get(payment.clientId), billingOrgNames.get(payment.billingOrgId)),
  );
}

const describe = (firm: Firm, payment: PaymentRecord): Payment => describePayments(firm, [payment])[0];

/** Adds up several allocations to the same document. */
function mergeAllocations(
  allocations: readonly Omit<PaymentAllocation, "id">[],
): Omit<PaymentAllocation, "id">[] {
  const amounts = new Map<string, number>();
  for (const { invoiceId, amountApplied } of allocations) {
    const id = invoiceId.toLowerCase();
    amounts.set(id, roundToPaise((amounts.get(id) ?? 0) + amountApplied));
  }
  return [...amounts].map(([invoiceId, amountApplied]) => ({ invoiceId, amountApplied }));
}

/**
 * Gets the document to which a payment is allocated. Refuses documents of another client or billing organisation, and
 * amounts above the document's balance.
 */
function getOwedInvoiceOrThrow(
  firm: Firm,
  { clientId, billingOrgId }: Pick<Payment, "clientId" | "billingOrgId">,
  { invoiceId, amountApplied }: Omit<PaymentAllocation, "id">,
  today: string,
): Invoice {
  const invoice = describeInvoice(firm, firm.getOrThrow("invoices", invoiceId), today);
  const { documentNumber, balance } = invoice;
  const refuse = (message: string) => refuseField("allocations", message);
  if (invoice.status === "converted")
    refuse(`${documentNumber} was converted to an invoice. Apply the payment to that invoice.`);
  if (invoice.clientId !== clientId) refuse(`${documentNumber} belongs to another client.`);
  if (invoice.billingOrgId !== billingOrgId)
    refuse(`${documentNumber} belongs to another billing organisation.`);
  if (amountApplied > balance) refuse(`Only ${formatRupees(balance)} is due for ${documentNumber}.`);
  return invoice;
}

/**
 * Updates the documents to which a payment is allocated, after it was added or deleted. A proforma's payments also
 * count for the invoice to which it was converted.
 */
function updatePaidDocuments(firm: Firm, { invoiceIds }: PaymentRecord, today: string): void {
  const ids = new Set(invoiceIds);
  const documents = [
    ...firm.unrestricted.list("invoices", { id: ids }),
    ...firm.unrestricted.list("invoices", { convertedFromProformaId: ids }),
  ];
  for (const invoice of documents) {
    const paidFromAdvances = invoice.sentAt ? 0 : amountPaidFromAdvances(firm, invoice.id);
    // While a user has allocated a payment to a draft, it counts as issued, and advances may pay the rest. Without such
    // a payment it is a draft again, so the advances are given back.
    if (paidFromAdvances > 0 && paidFromAdvances === describeInvoice(firm, invoice, today).amountPaid) {
      payClientInvoicesFromAdvances(firm, returnToAdvances(firm, invoice), today);
    }
  }
  updateStoredPartiesAndTaskBilling(firm, documents, today);
}

export const payments = defineHandlers<typeof paymentOperations>({
  "payments.list": {
    right: "invoices:view",
    run: ({ firm }, { invoiceId, ...filter }) => {
      if (!invoiceId) return { items: describePayments(firm, firm.list("payments", filter)) };
      // Payments for the proforma are shown as payments for the invoice to which it was converted.
      const invoice = firm.getOrThrow("invoices", invoiceId);
      const documentIds = new Set(invoiceAndProformaIds(invoice));
      const foundPayments = describePayments(
        firm,
        firm.list("payments", { ...filter, invoiceIds: documentIds }),
      );
      const items = foundPayments.map((payment) => ({
        ...payment,
        allocations: payment.allocations.map((allocation) =>
          documentIds.has(allocation.invoiceId) ? { ...allocation, invoiceId: invoice.id } : allocation,
        ),
      }));
      return { items };
    },
  },
  "payments.get": {
    right: "invoices:view",
    run: ({ firm }, { id }) => describe(firm, firm.getOrThrow("payments", id)),
  },
  "payments.record": {
    right: "invoices:create",
    run: ({ firm, clock }, { allocations: sentAllocations, ...fields }) =>
      firm.runInTransaction(() => {
        const { amount, billingOrgId, paymentDate } = fields;
        checkDates({ paymentDate });
        // A mistyped year would give the receipt the first number of a future financial year.
        if (paymentDate > clock.today())
          refuseField(
            "paymentDate",
            "This day is in the future. Enter the day on which you received the money.",
          );
        checkBankAccount(firm, fields);
        const allocations = mergeAllocations(sentAllocations);
        if (sumRupees(allocations.map(({ amountApplied }) => amountApplied)) > amount) {
          refuseField(
            "allocations",
            `The amounts for the invoices add up to more than the ${formatRupees(amount)} that you received.`,
          );
        }
        // With `invoice` as its source, the payment may refer to the invoice's client and billing organisation even if
        // they were deleted. Their invoices can still be paid.
        const [invoice] = allocations.map((allocation) =>
          getOwedInvoiceOrThrow(firm, fields, allocation, clock.today()),
        );
        const newPayment = {
          ...fields,
          documentNumber: nextDocumentNumber(firm, { billingOrgId, kind: "receipt", day: paymentDate }),
          allocations: allocations.map((allocation) => ({ ...allocation, id: randomUUID() })),
          invoiceIds: allocations.map(({ invoiceId }) => invoiceId),
        };
        const payment = firm.add("payments", newPayment, {}, invoice);
        updatePaidDocuments(firm, payment, clock.today());
        return describe(firm, payment);
      }),
  },
  "payments.delete": {
    right: "invoices:delete",
    run: ({ firm, clock }, { id }) =>
      firm.runInTransaction(() => {
        updatePaidDocuments(firm, firm.remove("payments", id), clock.today());
        return { id };
      }),
  },
  "payments.pendingInvoices": {
    right: "invoices:view",
    run: ({ firm, clock }, filter) => {
      const documents = describeInvoices(firm, firm.list("invoices", filter), clock.today());
      const unpaidDocuments = documents.filter(
        ({ status, balance }) => status !== "converted" && balance > 0,
      );
      const items = unpaidDocuments.map(
        ({ id, documentNumber, issueDate, dueDate, totalPayable, amountPaid, balance, status }) => ({
          id,
          documentNumber,
          issueDate,
          dueDate,
          totalPayable,
          amountPaid,
          amountDue: balance,
          status,
        }),
      );
      return { items };
    },
  },
});
