import { paymentMethods } from "./choices/payments";
import {
  boolean,
  coercedNumber,
  idSchema,
  itemsOf,
  listOf,
  number,
  object,
  oneOf,
  type Read,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** The part of a payment that settles one invoice. */
const paymentAllocationFields = {
  invoiceId: uuid(),
  amountApplied: coercedNumber({ positive: true, rupees: true }),
};
const paymentAllocationSchema = object({
  ...paymentAllocationFields,
  id: uuid(),
  /** Whether it was taken from an advance when the invoice went out. Nobody has to take that back by hand. */
  isAutomatic: boolean().optional(),
});
export type PaymentAllocation = Read<typeof paymentAllocationSchema>;

const paymentFields = {
  billingOrgId: uuid(),
  clientId: uuid(),
  amount: coercedNumber({ positive: true, rupees: true }),
  method: oneOf(paymentMethods),
  /** The account that the money went into. */
  bankAccountId: uuid().optional(),
  paymentDate: text(),
  /** Of the cheque, the transfer or the UPI payment. */
  referenceNumber: text({ max: 100 }).optional(),
  notes: text({ max: 2000 }).optional(),
};

/** Money received from a client; screens call it a receipt. */
export const paymentSchema = object({
  ...paymentFields,
  id: uuid(),
  documentNumber: text(),
  /** What client and organisation are called, also once they are deleted. */
  clientName: text().optional(),
  billingOrgName: text().optional(),
  allocations: listOf(paymentAllocationSchema),
  /** The client's advance: what settles no invoice. */
  unallocatedAmount: number(),
  createdAt: text(),
  updatedAt: text(),
});
export type Payment = Read<typeof paymentSchema>;

export const recordPaymentInputSchema = object({
  ...paymentFields,
  allocations: listOf(object(paymentAllocationFields), { max: 200 }).default([]),
});

export const listPaymentsQuerySchema = object({
  clientId: uuid().optional(),
  billingOrgId: uuid().optional(),
  /** Only payments that settle some of this invoice. */
  invoiceId: uuid().optional(),
});

/** An invoice that a payment may still settle, by `amountDue` at most. */
const pendingInvoiceForPaymentSchema = object({
  id: uuid(),
  documentNumber: text(),
  issueDate: text(),
  dueDate: text(),
  totalPayable: number(),
  amountPaid: number(),
  amountDue: number(),
  status: text(),
});
export type PendingInvoiceForPayment = Read<typeof pendingInvoiceForPaymentSchema>;
export const listPendingInvoicesQuerySchema = object({ clientId: uuid(), billingOrgId: uuid().optional() });

export const paymentOperations = {
  "payments.list": get("/v1/payments", listPaymentsQuerySchema, itemsOf(paymentSchema)),
  "payments.get": get("/v1/payments/detail", idSchema, paymentSchema),
  "payments.record": post("/v1/payments", recordPaymentInputSchema, paymentSchema),
  "payments.delete": post("/v1/payments/delete", idSchema, idSchema),
  "payments.pendingInvoices": get(
    "/v1/payments/pending-invoices",
    listPendingInvoicesQuerySchema,
    itemsOf(pendingInvoiceForPaymentSchema),
  ),
};
