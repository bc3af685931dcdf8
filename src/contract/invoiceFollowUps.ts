import { boolean, emptyOutputSchema, idSchema, itemsOf, object, type Read, text, uuid } from "./fields";
import { get, post } from "./operation";

/** A reminder to ask for an invoice's payment. */
export const invoiceFollowUpSchema = object({
  id: uuid(),
  invoiceId: uuid(),
  /** The day to follow up. */
  dueDate: text(),
  note: text().optional(),
  completed: boolean(),
  createdAt: text(),
});
export type InvoiceFollowUp = Read<typeof invoiceFollowUpSchema>;

export const createInvoiceFollowUpInputSchema = object({
  invoiceId: uuid(),
  dueDate: text(),
  note: text({ max: 2000 }).optional(),
});

export const invoiceFollowUpOperations = {
  "invoiceFollowUps.list": get(
    "/v1/invoice-follow-ups",
    object({ invoiceId: uuid() }),
    itemsOf(invoiceFollowUpSchema),
  ),
  "invoiceFollowUps.create": post(
    "/v1/invoice-follow-ups",
    createInvoiceFollowUpInputSchema,
    invoiceFollowUpSchema,
  ),
  "invoiceFollowUps.setCompleted": post(
    "/v1/invoice-follow-ups/set-completed",
    object({ id: uuid(), completed: boolean() }),
    invoiceFollowUpSchema,
  ),
  "invoiceFollowUps.delete": post("/v1/invoice-follow-ups/delete", idSchema, emptyOutputSchema),
};
