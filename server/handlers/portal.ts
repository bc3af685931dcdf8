import { defineHandlers, type PortalRequest } from "@server/api/defineHandlers";
import { drawInvoicePdf } from "@server/business/invoicePdf";
import { describeInvoices } from "@server/business/invoices";
import { findParticipant } from "@server/business/participants";
import {
  listClientStaffIds,
  scheduleOverridesByPeriod,
  serviceRecurrence,
  taskMemberIds,
} from "@server/business/tasks";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { ClientContact } from "@/contract/clientContacts";
import type { Invoice } from "@/contract/invoices";
import {
  portalClientProfileSchema,
  portalComplianceStatusSchema,
  type portalOperations,
} from "@/contract/portal";
import type { Output } from "@/contract/registry";
import { deadlineOf, periodsDueThisMonth } from "@/rules/services/schedule";
import { listClientAssignees } from "./clientAssignees";
import { listClientContacts } from "./clientContacts";
import { listClientEnrollments } from "./clientServiceEnrollments";
import { getClientLedger } from "./clients";
import { describeDscs } from "./dsc";
import { describeRequest } from "./taskDocumentRequests";
import { listTasks } from "./tasks";

// A contact's `firm` contains only records of their own clients. This file removes what the portal doesn't show of
// these.

/**
 * The portal shows only these fields of contacts, even to themselves. Several people may share a mailbox, and PAN,
 * birthday and home address are private.
 */
const CONTACT_FIELDS = [
  "id",
  "clientId",
  "firstName",
  "middleName",
  "lastName",
  "designation",
  "isPrimary",
  "email",
  "mobile",
  "hasPortalAccess",
  "createdAt",
  "updatedAt",
] as const satisfies (keyof ClientContact)[];
const toPortalContact = (contact: ClientContact) =>
  Object.fromEntries(CONTACT_FIELDS.map((field) => [field, contact[field]])) as Pick<
    ClientContact,
    (typeof CONTACT_FIELDS)[number]
  >;

/**
 * Lists the documents that were issued to the client, or paid at least in part. A draft proforma stays hidden after it
 * was converted to an invoice.
 */
function listVisibleInvoices({ firm, clock }: PortalRequest, clientId: string): Invoice[] {
  const documents = firm.list("invoices", { clientId });
  const sentIds = new Set(documents.filter(({ sentAt }) => sentAt).map(({ id }) => id));
  return describeInvoices(firm.unrestricted, documents, clock.today()).filter(
    ({ id, amountPaid }) => sentIds.has(id) || amountPaid > 0,
  );
}

type DueItem = Output<"portalCompliance.dueThisMonth">["items"][number];

function dueItemState({ status, filingStatus }: TaskRecord): DueItem["state"] {
  // Some tasks have nothing to file, and end with their completion.
  const isDone = filingStatus === "Filed" || (status === "Completed" && filingStatus === "Not Applicable");
  if (isDone) return "filed";
  return status === "Pending" ? "not_started" : "in_progress";
}

/** Lists the periods of the client's services that are due this month, with the progress of their tasks. */
function listItemsDueThisMonth(firm: Firm, clientId: string, today: string): DueItem[] {
  const tasks = firm.list("tasks", { clientId });
  return firm.list("clientServiceEnrollments", { clientId }).flatMap((enrollment) => {
    const service = enrollment.enabled && firm.get("services", enrollment.serviceId);
    if (!service) return [];
    const recurrence = { ...serviceRecurrence(service, enrollment), activeFrom: enrollment.activeFrom };
    return periodsDueThisMonth(recurrence, today, scheduleOverridesByPeriod(service)).flatMap(
      ({ key, ...days }) => {
        const task = tasks.find(({ serviceId, periodKey }) => serviceId === service.id && periodKey === key);
        if (task?.status === "Cancelled") return [];
        return {
          serviceId: service.id,
          serviceName: service.name,
          periodKey: key,
          targetDate: deadlineOf(days, task),
          state: task ? dueItemState(task) : "not_started",
        };
      },
    );
  });
}

/** Notifies the task's members, or else the client's assignees. Open windows reload the changed data. */
function notifyOfUpload(
  { firm, contact, live }: PortalRequest,
  task: TaskRecord,
  documentName: string,
): void {
  const memberIds = taskMemberIds(task);
  const recipientIds =
    memberIds.size > 0 ? [...memberIds] : listClientStaffIds(firm, task.clientId, "Assignee");
  live.sendNotification(recipientIds, {
    kind: "portal.upload",
    title: `${firm.nameOf("clients", task.clientId)} sent a document`,
    body: `${findParticipant(firm.unrestricted, contact.id).name} uploaded ${documentName} for ${task.name}`,
    target: { kind: "task", taskId: task.id, title: task.name },
  });
  for (const resource of ["portal/documents", "portal/task-document-requests"]) {
    live.sendEvent(firm.id, { type: "data.changed", resource });
  }
}

export const portal = defineHandlers<typeof portalOperations>({
  "portalProfile.get": {
    right: "portal",
    tabs: "always",
    run: ({ firm }, { clientId }) => portalClientProfileSchema.parse(firm.getOrThrow("clients", clientId)),
  },
  "portalContacts.list": {
    right: "portal",
    tabs: ["contacts"],
    run: ({ firm }, { clientId }) => ({ items: listClientContacts(firm, clientId).map(toPortalContact) }),
  },
  "portalAssignees.list": {
    right: "portal",
    tabs: ["assignee"],
    run: ({ firm }, { clientId }) => ({ items: listClientAssignees(firm, clientId) }),
  },
  "portalTasks.list": {
    right: "portal",
    tabs: ["tasks"],
    run: ({ firm }, { clientId }) => {
      firm.getOrThrow("clients", clientId);
      return { items: listTasks(firm, { clientId }) };
    },
  },
  "portalCompliance.list": {
    right: "portal",
    tabs: ["compliance", "recurring", "filingStatus"],
    run: ({ firm }, { clientId }) => {
      firm.getOrThrow("clients", clientId);
      return {
        items: listTasks(firm, { clientId }).map((task) => portalComplianceStatusSchema.parse(task)),
      };
    },
  },
  "portalCompliance.dueThisMonth": {
    right: "portal",
    tabs: ["compliance", "recurring", "filingStatus"],
    run: ({ firm, clock }, { clientId }) => {
      firm.getOrThrow("clients", clientId);
      const today = clock.today();
      return { month: today.slice(0, 7), items: listItemsDueThisMonth(firm, clientId, today) };
    },
  },
  "portalLedger.get": {
    right: "portal",
    tabs: ["ledger"],
    run: ({ firm, clock }, query) => getClientLedger(firm, clock.today(), query),
  },
  "portalInvoices.list": {
    right: "portal",
    tabs: ["invoices"],
    run: (request, { clientId }) => {
      request.firm.getOrThrow("clients", clientId);
      return { items: listVisibleInvoices(request, clientId) };
    },
  },
  "portalInvoices.downloadPdf": {
    right: "portal",
    tabs: ["invoices"],
    run: (request, { clientId, id }) => {
      const invoice = listVisibleInvoices(request, clientId).find(
        (visibleInvoice) => visibleInvoice.id === id,
      );
      if (!invoice) throw new Refusal("not_found", "This invoice doesn't exist any more.");
      return drawInvoicePdf(request.firm, invoice);
    },
  },
  "portalServiceEnrollments.list": {
    right: "portal",
    tabs: ["services"],
    run: ({ firm }, { clientId }) => ({
      items: listClientEnrollments(firm, clientId).map(({ fee, ...enrollment }) => enrollment),
    }),
  },
  "portalDsc.list": {
    right: "portal",
    tabs: ["dsc"],
    run: (request, { clientId }) => {
      request.firm.getOrThrow("clients", clientId);
      return { items: describeDscs(request, request.firm.list("dsc", { clientId })) };
    },
  },
  "portalDocuments.list": {
    right: "portal",
    tabs: ["documents"],
    run: ({ firm }, { clientId }) => {
      firm.getOrThrow("clients", clientId);
      return { items: firm.list("clientDocuments", { clientId }) };
    },
  },
  "portalDocuments.get": {
    right: "portal",
    tabs: ["documents"],
    run: ({ firm }, { clientId, id }) => {
      const document = firm.getOrThrow("clientDocuments", id);
      if (document.clientId !== clientId)
        throw new Refusal("not_found", "This document belongs to another client.");
      return firm.files.getOrThrow(id);
    },
  },
  "portalTaskDocumentRequests.list": {
    right: "portal",
    tabs: ["documentRequests"],
    run: ({ firm }, { clientId }) => {
      firm.getOrThrow("clients", clientId);
      const tasks = new Map(firm.list("tasks", { clientId }).map(({ id, name }) => [id, name]));
      const requests = firm.list("taskDocumentRequests", { taskId: new Set(tasks.keys()) });
      const items = requests.map((request) => ({
        ...describeRequest(firm, request),
        taskName: tasks.get(request.taskId),
      }));
      return { items };
    },
  },
  "portalTaskDocumentRequests.submit": {
    right: "portal",
    tabs: ["documentRequests"],
    run: (request, { clientId, id, ...file }) => {
      const { firm } = request;
      return firm.runInTransaction(() => {
        const { name, taskId } = firm.getOrThrow("taskDocumentRequests", id);
        const task = firm.getOrThrow("tasks", taskId);
        if (task.clientId !== clientId)
          throw new Refusal("not_found", "This request was made to another client.");
        const document = firm.add("clientDocuments", { ...firm.files.save(file), clientId });
        const summary = `uploaded ${name} for the task ${task.name}`;
        const updatedRequest = firm.edit(
          "taskDocumentRequests",
          id,
          { received: true, clientDocumentId: document.id },
          { summary },
        );
        notifyOfUpload(request, task, name);
        return { ...describeRequest(firm, updatedRequest), taskName: task.name };
      });
    },
  },
});
