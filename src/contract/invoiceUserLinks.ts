import { emptyOutputSchema, idSchema, itemsOf, object, type Read, text, uuid } from "./fields";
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
export type InvoiceUserLink = Read<typeof invoiceUserLinkSchema>;

export const invoiceUserLinkOperations = {
  "invoiceUserLinks.list": get(
    "/v1/invoice-user-links",
    object({ invoiceId: uuid() }),
    itemsOf(invoiceUserLinkSchema),
  ),
  "invoiceUserLinks.add": post(
    "/v1/invoice-user-links",
    object({ invoiceId: uuid(), userId: uuid() }),
    invoiceUserLinkSchema,
  ),
  "invoiceUserLinks.remove": post("/v1/invoice-user-links/remove", idSchema, emptyOutputSchema),
};
