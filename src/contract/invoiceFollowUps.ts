import { boolean, emptyOutputSchema, type Infer, idSchema, itemsSchema, object, text, uuid } from "./fields";
import { get, post } from "./operation";

/** A reminder to ask the client to pay an invoice. */
export const invoiceFollowUpSchema = object({
  id: uuid(),
  invoiceId: uuid(),
  /** The day of the reminder, not of the payment. */
  dueDate: text(),
  note: text().optional(),
  completed: boolean(),
  createdAt: text(),
});
export type InvoiceFollowUp = Infer<typeof invoiceFollowUpSchema>;

export const createInvoiceFollowUpInputSchema = object({
  invoiceId: uuid(),
  dueDate: text(),
  note: text({ max: 2000 }).optional(),
});

export const invoiceFollowUpOperations = {
  "invoiceFollowUps.list": get(
    "/v1/invoice-follow-ups",
    object({ invoiceId: uuid() }),
    itemsSchema(invoiceFollowUpSchema),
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
