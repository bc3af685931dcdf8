/** An "invoice" is a tax invoice. A "proforma" can be converted into one. */
export const invoiceDocumentTypes = ["proforma", "invoice"] as const;
export type InvoiceDocumentType = (typeof invoiceDocumentTypes)[number];

export const invoiceStatuses = ["draft", "sent", "partially_paid", "paid", "overdue", "converted"] as const;
export type InvoiceStatus = (typeof invoiceStatuses)[number];
