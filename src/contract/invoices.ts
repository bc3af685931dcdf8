import { invoiceDocumentTypes, invoiceStatuses } from "./constants/invoices";
import {
  boolean,
  coercedNumber,
  editableFields,
  email,
  type Infer,
  idSchema,
  integer,
  itemsSchema,
  listOf,
  madeOf,
  number,
  object,
  oneOf,
  queryFlag,
  text,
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
  /** The price of one unit, in the billing organisation's currency. */
  price: coercedNumber({ min: 0 }).default(0),
  /** The GST rate. Absent if there is no tax. */
  taxRatePercent: coercedNumber({ min: 0, max: 100 }).optional(),
  /**
   * The billed period: a month ("2025-06"), a quarter, half or whole financial year ("2025-Q1", "2025-H1", "2025"), or
   * "N/A" for one-time work.
   */
  servicePeriodKey: text({ max: 20 }).optional(),
  /** How often the billed period recurs, such as "Monthly". */
  complianceFrequency: text({ max: 50 }).optional(),
};
export const invoiceLineItemFieldsSchema = object(invoiceLineItemFields);
export const invoiceLineItemSchema = object({
  ...invoiceLineItemFields,
  id: uuid(),
  /** Without tax. */
  amount: number(),
  /** With tax. */
  total: number(),
  sortOrder: integer(),
});
export type InvoiceLineItem = Infer<typeof invoiceLineItemSchema>;

const invoiceFields = {
  billingOrgId: uuid(),
  clientId: uuid(),
  bankAccountId: uuid().optional(),
  issueDate: text(),
  dueDate: text(),
  note: text({ max: 2000 }).optional(),
  /** All lines of the document. An update replaces the stored lines. */
  lineItems: listOf(invoiceLineItemFieldsSchema, { min: 1, max: 200 }),
};

const storedInvoiceFields = {
  ...invoiceFields,
  id: uuid(),
  documentType: invoiceDocumentTypeSchema,
  documentNumber: text(),
  status: invoiceStatusSchema,
  /** The names of the client and the billing organisation, even if they were deleted. */
  clientName: text().optional(),
  billingOrgName: text().optional(),
  subTotal: number(),
  taxTotal: number(),
  totalPayable: number(),
  /** The sum of all payments for this document. The server calculates it for every answer. */
  amountPaid: number(),
  balance: number(),
  convertedFromProformaId: uuid().optional(),
  lineItems: listOf(invoiceLineItemSchema),
  createdAt: text(),
  updatedAt: text(),
};
export const invoiceSchema = object(storedInvoiceFields);
export type Invoice = Infer<typeof invoiceSchema>;

const addressFields = {
  addressLine1: text().optional(),
  addressLine2: text().optional(),
  city: text().optional(),
  state: text().optional(),
  pincode: text().optional(),
};
/** The seller, the client and the bank account, as printed on a document. */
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
export type InvoiceParties = Infer<typeof invoicePartiesSchema>;

/**
 * A document with its parties. After the document is issued, changes to the client or the billing organisation don't
 * affect `parties` until the document is saved again.
 */
export const invoiceDetailSchema = object({
  ...storedInvoiceFields,
  parties: invoicePartiesSchema,
  /** Whether the document was issued. `status` doesn't show this, because clients can also pay for a draft. */
  isOut: boolean(),
});
export type InvoiceDetail = Infer<typeof invoiceDetailSchema>;

export const createInvoiceInputSchema = object({ ...invoiceFields, documentType: invoiceDocumentTypeSchema });
export const updateInvoiceInputSchema = object({
  ...editableFields(invoiceFields),
  id: uuid(),
  madeOf: madeOf(),
  /** "sent" issues a draft without sending an e-mail. The server sets all other statuses automatically. */
  status: invoiceStatusSchema.optional(),
});

export const listInvoicesQuerySchema = object({
  documentType: invoiceDocumentTypeSchema.optional(),
  clientId: uuid().optional(),
  billingOrgId: uuid().optional(),
  status: invoiceStatusSchema.optional(),
});
export const listInvoicesOutputSchema = itemsSchema(invoiceSchema);
/**
 * After saving the PDF, the app calls this again with `isSaved`. The server then only adds the download to the audit
 * log.
 */
const downloadInvoicePdfInputSchema = object({ ...idSchema.shape, isSaved: queryFlag().optional() });
export const downloadInvoicePdfOutputSchema = object({ fileName: text(), base64Data: text() });

export const sendInvoiceEmailInputSchema = object({
  id: uuid(),
  /** The connected mailbox from which to send. */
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
