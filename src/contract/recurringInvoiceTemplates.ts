import { recurringInvoiceFrequencies } from "./constants/recurringInvoiceTemplates";
import {
  boolean,
  editableFields,
  type Infer,
  idSchema,
  itemsSchema,
  listOf,
  madeOf,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { invoiceLineItemFieldsSchema } from "./invoices";
import { get, post } from "./operation";

const recurringInvoiceFrequencySchema = oneOf(recurringInvoiceFrequencies);

const recurringInvoiceTemplateFields = {
  billingOrgId: uuid(),
  clientId: uuid(),
  bankAccountId: uuid().optional(),
  frequency: recurringInvoiceFrequencySchema,
  lineItemsTemplate: listOf(invoiceLineItemFieldsSchema, { min: 1, max: 200 }),
  /** The day on which the next invoice is created. */
  nextRunDate: text(),
  active: boolean().default(true),
  note: text({ max: 2000 }).optional(),
};

export const recurringInvoiceTemplateSchema = object({
  ...recurringInvoiceTemplateFields,
  id: uuid(),
  createdAt: text(),
  updatedAt: text(),
});
export type RecurringInvoiceTemplate = Infer<typeof recurringInvoiceTemplateSchema>;

export const createRecurringInvoiceTemplateInputSchema = object(recurringInvoiceTemplateFields);
export const updateRecurringInvoiceTemplateInputSchema = object({
  ...editableFields(recurringInvoiceTemplateFields),
  id: uuid(),
  madeOf: madeOf(),
});
export const listRecurringInvoiceTemplatesQuerySchema = object({
  clientId: uuid().optional(),
  billingOrgId: uuid().optional(),
  frequency: recurringInvoiceFrequencySchema.optional(),
});

export const recurringInvoiceTemplateOperations = {
  "recurringInvoiceTemplates.list": get(
    "/v1/recurring-invoice-templates",
    listRecurringInvoiceTemplatesQuerySchema,
    itemsSchema(recurringInvoiceTemplateSchema),
  ),
  "recurringInvoiceTemplates.get": get(
    "/v1/recurring-invoice-templates/detail",
    idSchema,
    recurringInvoiceTemplateSchema,
  ),
  "recurringInvoiceTemplates.create": post(
    "/v1/recurring-invoice-templates",
    createRecurringInvoiceTemplateInputSchema,
    recurringInvoiceTemplateSchema,
  ),
  "recurringInvoiceTemplates.update": post(
    "/v1/recurring-invoice-templates/update",
    updateRecurringInvoiceTemplateInputSchema,
    recurringInvoiceTemplateSchema,
  ),
  "recurringInvoiceTemplates.delete": post("/v1/recurring-invoice-templates/delete", idSchema, idSchema),
  "recurringInvoiceTemplates.generateNow": post(
    "/v1/recurring-invoice-templates/generate-now",
    object({ templateId: uuid() }),
    object({ invoiceId: uuid(), documentNumber: text() }),
  ),
};
