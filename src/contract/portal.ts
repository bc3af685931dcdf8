import { clientAssigneeSchema } from "./clientAssignees";
import { clientContactSchema } from "./clientContacts";
import { clientDocumentSchema } from "./clientDocuments";
import { listClientServiceEnrollmentsOutputSchema } from "./clientServiceEnrollments";
import { clientSchema, getClientLedgerQuerySchema, ledgerEntrySchema } from "./clients";
import { listDscsOutputSchema } from "./dsc";
import { fileContentSchema, itemsSchema, listOf, object, oneOf, text, uploadFields, uuid } from "./fields";
import { downloadInvoicePdfOutputSchema, listInvoicesOutputSchema } from "./invoices";
import { get, post } from "./operation";
import { taskDocumentRequestSchema } from "./taskDocumentRequests";
import { listTasksOutputSchema, taskFilingStatusSchema, taskStatusSchema } from "./tasks";

/** The client portal, which contacts of clients use. Every operation needs the id of one of the contact's clients. */

export const portalClientQuerySchema = object({ clientId: uuid() });
export const portalRecordQuerySchema = object({ clientId: uuid(), id: uuid() });

export const portalClientProfileSchema = clientSchema.pick({
  id: true,
  clientCode: true,
  businessName: true,
  legalName: true,
  businessEntity: true,
  status: true,
  pan: true,
  registrationNo: true,
  currency: true,
  gstin: true,
  placeOfSupply: true,
  addressLine1: true,
  addressLine2: true,
  city: true,
  state: true,
  country: true,
  pincode: true,
  referredBy: true,
  source: true,
  createdAt: true,
});

/** A task in the client's list of compliance work. */
export const portalComplianceStatusSchema = object({
  id: uuid(),
  name: text(),
  serviceCategory: text().optional(),
  periodKey: text().optional(),
  startDate: text(),
  targetDate: text().optional(),
  status: taskStatusSchema,
  filingStatus: taskFilingStatusSchema,
  filedDate: text().optional(),
});

export const portalDueThisMonthOutputSchema = object({
  month: text(),
  items: listOf(
    object({
      serviceId: uuid(),
      serviceName: text(),
      periodKey: text(),
      targetDate: text().optional(),
      state: oneOf(["not_started", "in_progress", "filed"]),
    }),
  ),
});

export const portalTaskDocumentRequestSchema = object({
  ...taskDocumentRequestSchema.shape,
  taskName: text().optional(),
});
/** Uploads the requested document. `id` is the id of the document request. */
export const portalSubmitTaskDocumentRequestInputSchema = object({
  clientId: uuid(),
  id: uuid(),
  ...uploadFields,
});

export const portalOperations = {
  "portalDocuments.list": get(
    "/v1/portal/documents",
    portalClientQuerySchema,
    itemsSchema(clientDocumentSchema),
  ),
  "portalDocuments.get": get("/v1/portal/documents/detail", portalRecordQuerySchema, fileContentSchema),
  "portalTaskDocumentRequests.list": get(
    "/v1/portal/task-document-requests",
    portalClientQuerySchema,
    itemsSchema(portalTaskDocumentRequestSchema),
  ),
  "portalTaskDocumentRequests.submit": post(
    "/v1/portal/task-document-requests/submit",
    portalSubmitTaskDocumentRequestInputSchema,
    portalTaskDocumentRequestSchema,
  ),
  "portalInvoices.list": get("/v1/portal/invoices", portalClientQuerySchema, listInvoicesOutputSchema),
  "portalInvoices.downloadPdf": get(
    "/v1/portal/invoices/pdf",
    portalRecordQuerySchema,
    downloadInvoicePdfOutputSchema,
  ),
  "portalCompliance.list": get(
    "/v1/portal/compliance",
    portalClientQuerySchema,
    itemsSchema(portalComplianceStatusSchema),
  ),
  "portalCompliance.dueThisMonth": get(
    "/v1/portal/compliance/due-this-month",
    portalClientQuerySchema,
    portalDueThisMonthOutputSchema,
  ),
  "portalProfile.get": get("/v1/portal/profile", portalClientQuerySchema, portalClientProfileSchema),
  "portalContacts.list": get(
    "/v1/portal/contacts",
    portalClientQuerySchema,
    itemsSchema(clientContactSchema),
  ),
  "portalAssignees.list": get(
    "/v1/portal/assignees",
    portalClientQuerySchema,
    itemsSchema(clientAssigneeSchema),
  ),
  "portalTasks.list": get("/v1/portal/tasks", portalClientQuerySchema, listTasksOutputSchema),
  "portalLedger.get": get("/v1/portal/ledger", getClientLedgerQuerySchema, itemsSchema(ledgerEntrySchema)),
  "portalServiceEnrollments.list": get(
    "/v1/portal/service-enrollments",
    portalClientQuerySchema,
    listClientServiceEnrollmentsOutputSchema,
  ),
  "portalDsc.list": get("/v1/portal/dsc", portalClientQuerySchema, listDscsOutputSchema),
};
