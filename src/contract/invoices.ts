import { invoiceDocumentTypes, invoiceStatuses } from "./choices/invoices";
import {
  boolean,
  coercedNumber,
  editable,
  email,
  idSchema,
  integer,
  itemsOf,
  listOf,
  madeOf,
  number,
  object,
  oneOf,
  type Read,
  text,
  trueFlag,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const invoiceDocumentTypeSchema = oneOf(invoiceDocumentTypes);
const invoiceStatusSchema = oneOf(invoiceStatuses);

const invoiceLineItemFields = {
  serviceId: uuid().optional(),
  taskId: uuid().optional(),
  description: text({ min: 1, max: 500 }),
  hsnSac: text({ max: 20 }).optional(),
  quantity: coercedNumber({ min: 0 }).default(1),
  /** Of one unit, in the organisation's currency. */
  price: coercedNumber({ min: 0 }).default(0),
  /** The GST rate; none is no tax. */
  taxRatePercent: coercedNumber({ min: 0, max: 100 }).optional(),
  /**
   * The period billed: "2025-06" is a month, "2025-Q1", "2025-H1" and "2025" are parts of the financial year or
   * the whole of it, "N/A" is work done once.
   */
  servicePeriodKey: text({ max: 20 }).optional(),
  /** How often that period comes round. */
  complianceFrequency: text({ max: 50 }).optional(),
};
export const invoiceLineItemFieldsSchema = object(invoiceLineItemFields);
export const invoiceLineItemSchema = object({
  ...invoiceLineItemFields,
  id: uuid(),
  /** Before tax. */
  amount: number(),
  /** With tax. */
  total: number(),
  sortOrder: integer(),
});
export type InvoiceLineItem = Read<typeof invoiceLineItemSchema>;

const invoiceFields = {
  billingOrgId: uuid(),
  clientId: uuid(),
  bankAccountId: uuid().optional(),
  issueDate: text(),
  dueDate: text(),
  note: text({ max: 2000 }).optional(),
  /** Always all of them: an update's lines take the place of those stored. */
  lineItems: listOf(invoiceLineItemFieldsSchema, { min: 1, max: 200 }),
};

const storedInvoiceFields = {
  ...invoiceFields,
  id: uuid(),
  documentType: invoiceDocumentTypeSchema,
  documentNumber: text(),
  status: invoiceStatusSchema,
  /** What client and organisation are called, also once they are deleted. */
  clientName: text().optional(),
  billingOrgName: text().optional(),
  subTotal: number(),
  taxTotal: number(),
  totalPayable: number(),
  /** What payments have put against this document, added up at each read. */
  amountPaid: number(),
  balance: number(),
  convertedFromProformaId: uuid().optional(),
  lineItems: listOf(invoiceLineItemSchema),
  createdAt: text(),
  updatedAt: text(),
};
export const invoiceSchema = object(storedInvoiceFields);
export type Invoice = Read<typeof invoiceSchema>;

const addressFields = {
  addressLine1: text().optional(),
  addressLine2: text().optional(),
  city: text().optional(),
  state: text().optional(),
  pincode: text().optional(),
};
/** What a document says of who bills whom, and where to pay. */
export const invoicePartiesSchema = object({
  seller: object({
    legalName: text(),
    tradeName: text().optional(),
    businessEmail: text().optional(),
    mobile: text().optional(),
    gstin: text().optional(),
    pan: text().optional(),
    ...addressFields,
  }),
  client: object({
    businessName: text(),
    gstin: text().optional(),
    placeOfSupply: text().optional(),
    ...addressFields,
  }),
  account: object({
    bankName: text(),
    accountName: text(),
    accountNumber: text(),
    ifsc: text(),
    branch: text().optional(),
    accountType: text(),
  }).optional(),
});
export type InvoiceParties = Read<typeof invoicePartiesSchema>;

/** A document as its page shows it. Once it is out, it says of its parties what it said then. */
export const invoiceDetailSchema = object({
  ...storedInvoiceFields,
  parties: invoicePartiesSchema,
  /** Whether the client has it. Money may have come in for one that he hasn't. */
  isOut: boolean(),
});
export type InvoiceDetail = Read<typeof invoiceDetailSchema>;

export const createInvoiceInputSchema = object({ ...invoiceFields, documentType: invoiceDocumentTypeSchema });
export const updateInvoiceInputSchema = object({
  ...editable(invoiceFields),
  id: uuid(),
  madeOf: madeOf(),
  /** "sent" issues a draft that the client gets otherwise than by a mail from here. All else follows by itself. */
  status: invoiceStatusSchema.optional(),
});

export const listInvoicesQuerySchema = object({
  documentType: invoiceDocumentTypeSchema.optional(),
  clientId: uuid().optional(),
  billingOrgId: uuid().optional(),
  status: invoiceStatusSchema.optional(),
});
export const listInvoicesOutputSchema = itemsOf(invoiceSchema);
/** Whoever has saved the file says so, and gets no other: only that stands in the log. */
const downloadInvoicePdfInputSchema = object({ ...idSchema.shape, isSaved: trueFlag().optional() });
export const downloadInvoicePdfOutputSchema = object({ fileName: text(), base64Data: text() });

export const sendInvoiceEmailInputSchema = object({
  id: uuid(),
  /** The connected mailbox to send from. */
  accountId: uuid().optional(),
  to: listOf(email(), { min: 1 }),
  cc: listOf(email()).optional(),
  subject: text({ max: 500 }).optional(),
  message: text({ max: 5000 }).optional(),
});
export const sendInvoiceEmailOutputSchema = object({ sent: boolean() });

export const invoiceOperations = {
  "invoices.list": get("/v1/invoices", listInvoicesQuerySchema, listInvoicesOutputSchema),
  "invoices.get": get("/v1/invoices/detail", idSchema, invoiceDetailSchema),
  "invoices.create": post("/v1/invoices", createInvoiceInputSchema, invoiceSchema),
  "invoices.update": post("/v1/invoices/update", updateInvoiceInputSchema, invoiceSchema),
  "invoices.delete": post("/v1/invoices/delete", idSchema, idSchema),
  "invoices.convertToInvoice": post("/v1/invoices/convert", idSchema, invoiceSchema),
  "invoices.downloadPdf": get(
    "/v1/invoices/pdf",
    downloadInvoicePdfInputSchema,
    downloadInvoicePdfOutputSchema,
  ),
  "invoices.sendEmail": post(
    "/v1/invoices/send-email",
    sendInvoiceEmailInputSchema,
    sendInvoiceEmailOutputSchema,
  ),
};
