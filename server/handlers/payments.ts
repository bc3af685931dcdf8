import { randomUUID } from "node:crypto";
import { defineHandlers } from "@server/api/defineHandlers";
import { amountPaidFromAdvances, returnToAdvances, unallocatedAmount } from "@server/business/advances";
import { checkBankAccount } from "@server/business/billingOrgs";
import { nextDocumentNumber } from "@server/business/documentNumbers";
import {
  describeInvoice,
  describeInvoices,
  payableDocumentIds,
  payClientInvoicesFromAdvances,
  updatePartiesAndTasks,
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

const described = memoize(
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

function describeAll(firm: Firm, payments: readonly PaymentRecord[]): Payment[] {
  const clientNames = firm.namesById("clients");
  const billingOrgNames = firm.namesById("billingOrgs");
  return payments.map((payment) =>
    described(payment, clientNames.get(payment.clientId), billingOrgNames.get(payment.billingOrgId)),
  );
}

const describe = (firm: Firm, payment: PaymentRecord): Payment => describeAll(firm, [payment])[0];

/** What is put against each document, one named twice added up. */
function applied(allocations: readonly Omit<PaymentAllocation, "id">[]): Omit<PaymentAllocation, "id">[] {
  const amounts = new Map<string, number>();
  for (const { invoiceId, amountApplied } of allocations) {
    const id = invoiceId.toLowerCase();
    amounts.set(id, roundToPaise((amounts.get(id) ?? 0) + amountApplied));
  }
  return [...amounts].map(([invoiceId, amountApplied]) => ({ invoiceId, amountApplied }));
}

/** The document that money is put against. Refused when it isn't the client's, or more than he owes for it. */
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
    refuse(`${documentNumber} was converted. Apply the money to its invoice.`);
  if (invoice.clientId !== clientId) refuse(`${documentNumber} belongs to another client.`);
  if (invoice.billingOrgId !== billingOrgId)
    refuse(`${documentNumber} belongs to another billing organisation.`);
  if (amountApplied > balance) refuse(`Only ${formatRupees(balance)} is due for ${documentNumber}.`);
  return invoice;
}

/** Brings the documents up to date that a payment settles, also through the proforma that one was made from. */
function settlePaid(firm: Firm, { invoiceIds }: PaymentRecord, today: string): void {
  const ids = new Set(invoiceIds);
  const settled = [
    ...firm.unrestricted.list("invoices", { id: ids }),
    ...firm.unrestricted.list("invoices", { convertedFromProformaId: ids }),
  ];
  for (const invoice of settled) {
    const fromAdvances = invoice.sentAt ? 0 : amountPaidFromAdvances(firm, invoice.id);
    // A draft counts as issued while it has a receipt of its own. Without one it keeps no advance either.
    if (fromAdvances > 0 && fromAdvances === describeInvoice(firm, invoice, today).amountPaid) {
      payClientInvoicesFromAdvances(firm, returnToAdvances(firm, invoice), today);
    }
  }
  updatePartiesAndTasks(firm, settled, today);
}

export const payments = defineHandlers<typeof paymentOperations>({
  "payments.list": {
    right: "invoices:view",
    run: ({ firm }, { invoiceId, ...where }) => {
      if (!invoiceId) return { items: describeAll(firm, firm.list("payments", where)) };
      // What was received for its proforma is shown as received for the invoice.
      const invoice = firm.getOrThrow("invoices", invoiceId);
      const places = new Set(payableDocumentIds(invoice));
      const found = describeAll(firm, firm.list("payments", { ...where, invoiceIds: places }));
      const items = found.map((payment) => ({
        ...payment,
        allocations: payment.allocations.map((allocation) =>
          places.has(allocation.invoiceId) ? { ...allocation, invoiceId: invoice.id } : allocation,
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
    run: ({ firm, clock }, { allocations: given, ...fields }) =>
      firm.runInTransaction(() => {
        const { amount, billingOrgId, paymentDate } = fields;
        checkDates({ paymentDate });
        // Dated next year by a slip, it would begin that year's numbers.
        if (paymentDate > clock.today())
          refuseField("paymentDate", "This day is still to come. Enter the day on which the money came in.");
        checkBankAccount(firm, fields);
        const allocations = applied(given);
        if (sumRupees(allocations.map(({ amountApplied }) => amountApplied)) > amount) {
          refuseField(
            "allocations",
            `More is applied to invoices than the ${formatRupees(amount)} that were received.`,
          );
        }
        // They stay open when their client or organisation is deleted, and are paid all the same.
        const [invoice] = allocations.map((each) => getOwedInvoiceOrThrow(firm, fields, each, clock.today()));
        const receipt = {
          ...fields,
          documentNumber: nextDocumentNumber(firm, { billingOrgId, kind: "receipt", day: paymentDate }),
          allocations: allocations.map((allocation) => ({ ...allocation, id: randomUUID() })),
          invoiceIds: allocations.map(({ invoiceId }) => invoiceId),
        };
        const payment = firm.add("payments", receipt, {}, invoice);
        settlePaid(firm, payment, clock.today());
        return describe(firm, payment);
      }),
  },
  "payments.delete": {
    right: "invoices:delete",
    run: ({ firm, clock }, { id }) =>
      firm.runInTransaction(() => {
        settlePaid(firm, firm.remove("payments", id), clock.today());
        return { id };
      }),
  },
  "payments.pendingInvoices": {
    right: "invoices:view",
    run: ({ firm, clock }, where) => {
      const documents = describeInvoices(firm, firm.list("invoices", where), clock.today());
      const owed = documents.filter(({ status, balance }) => status !== "converted" && balance > 0);
      const items = owed.map(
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
