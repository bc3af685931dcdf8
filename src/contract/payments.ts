import { paymentMethods } from "./constants/payments";
import {
  boolean,
  coercedNumber,
  type Infer,
  idSchema,
  itemsSchema,
  listOf,
  number,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** The part of a payment that pays for one invoice. */
const paymentAllocationFields = {
  invoiceId: uuid(),
  amountApplied: coercedNumber({ positive: true, rupees: true }),
};
const paymentAllocationSchema = object({
  ...paymentAllocationFields,
  id: uuid(),
  /**
   * Whether the server took this amount from an advance when the invoice was issued. The server also returns it
   * automatically, for example if the invoice is deleted.
   */
  isAutomatic: boolean().optional(),
});
export type PaymentAllocation = Infer<typeof paymentAllocationSchema>;

const paymentFields = {
  billingOrgId: uuid(),
  clientId: uuid(),
  amount: coercedNumber({ positive: true, rupees: true }),
  method: oneOf(paymentMethods),
  /** The bank account that received the money. */
  bankAccountId: uuid().optional(),
  paymentDate: text(),
  /** The number of the cheque, the transfer or the UPI payment. */
  referenceNumber: text({ max: 100 }).optional(),
  notes: text({ max: 2000 }).optional(),
};

/** Money received from a client. Screens call it a receipt. */
export const paymentSchema = object({
  ...paymentFields,
  id: uuid(),
  documentNumber: text(),
  /** The names of the client and the billing organisation, even if they were deleted. */
  clientName: text().optional(),
  billingOrgName: text().optional(),
  allocations: listOf(paymentAllocationSchema),
  /** The client's advance: the part of the payment that isn't allocated to an invoice. */
  unallocatedAmount: number(),
  createdAt: text(),
  updatedAt: text(),
});
export type Payment = Infer<typeof paymentSchema>;

export const recordPaymentInputSchema = object({
  ...paymentFields,
  allocations: listOf(object(paymentAllocationFields), { max: 200 }).default([]),
});

export const listPaymentsQuerySchema = object({
  clientId: uuid().optional(),
  billingOrgId: uuid().optional(),
  /** Returns only payments that pay for a part of this invoice. */
  invoiceId: uuid().optional(),
});

/** An invoice that isn't fully paid. `amountDue` is the unpaid rest. */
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
export type PendingInvoiceForPayment = Infer<typeof pendingInvoiceForPaymentSchema>;
export const listPendingInvoicesQuerySchema = object({ clientId: uuid(), billingOrgId: uuid().optional() });

export const paymentOperations = {
  "payments.list": get("/v1/payments", listPaymentsQuerySchema, itemsSchema(paymentSchema)),
  "payments.get": get("/v1/payments/detail", idSchema, paymentSchema),
  "payments.record": post("/v1/payments", recordPaymentInputSchema, paymentSchema),
  "payments.delete": post("/v1/payments/delete", idSchema, idSchema),
  "payments.pendingInvoices": get(
    "/v1/payments/pending-invoices",
    listPendingInvoicesQuerySchema,
    itemsSchema(pendingInvoiceForPaymentSchema),
  ),
};
