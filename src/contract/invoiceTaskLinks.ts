import { emptyOutputSchema, type Infer, idSchema, itemsSchema, object, text, uuid } from "./fields";
import { get, post } from "./operation";

export const invoiceTaskLinkSchema = object({
  id: uuid(),
  invoiceId: uuid(),
  taskId: uuid(),
  taskName: text(),
  createdAt: text(),
});
export type InvoiceTaskLink = Infer<typeof invoiceTaskLinkSchema>;

export const invoiceTaskLinkOperations = {
  "invoiceTaskLinks.list": get(
    "/v1/invoice-task-links",
    object({ invoiceId: uuid() }),
    itemsSchema(invoiceTaskLinkSchema),
  ),
  "invoiceTaskLinks.add": post(
    "/v1/invoice-task-links",
    object({ invoiceId: uuid(), taskId: uuid() }),
    invoiceTaskLinkSchema,
  ),
  "invoiceTaskLinks.remove": post("/v1/invoice-task-links/remove", idSchema, emptyOutputSchema),
};
