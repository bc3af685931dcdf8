import { emptyOutputSchema, type Infer, idSchema, itemsSchema, object, text, uuid } from "./fields";
import { get, post } from "./operation";

/** A staff member linked to an invoice. */
export const invoiceUserLinkSchema = object({
  id: uuid(),
  invoiceId: uuid(),
  userId: uuid(),
  userName: text(),
  userInitials: text(),
  createdAt: text(),
});
export type InvoiceUserLink = Infer<typeof invoiceUserLinkSchema>;

export const invoiceUserLinkOperations = {
  "invoiceUserLinks.list": get(
    "/v1/invoice-user-links",
    object({ invoiceId: uuid() }),
    itemsSchema(invoiceUserLinkSchema),
  ),
  "invoiceUserLinks.add": post(
    "/v1/invoice-user-links",
    object({ invoiceId: uuid(), userId: uuid() }),
    invoiceUserLinkSchema,
  ),
  "invoiceUserLinks.remove": post("/v1/invoice-user-links/remove", idSchema, emptyOutputSchema),
};
