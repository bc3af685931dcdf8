import { defineHandlers, deleteHandler } from "@server/api/defineHandlers";
import { findPortalCaller, listEnabledPortalTabs } from "@server/api/portal";
import { sendClientMail } from "@server/business/mailing";
import { taskTitle } from "@server/business/tasks";
import type { Firm } from "@server/store/firm";
import type { DocumentRequestRecord } from "@server/store/tables/tasks";
import type { TaskDocumentRequest, taskDocumentRequestOperations } from "@/contract/taskDocumentRequests";

/** Adds the name of the document that the client has sent. */
export const describeRequest = (
  firm: Firm,
  { sortOrder, ...request }: DocumentRequestRecord,
): TaskDocumentRequest => ({
  ...request,
  clientDocumentName: request.clientDocumentId && firm.nameOf("clientDocuments", request.clientDocumentId),
});

const listRequests = (firm: Firm, taskId: string) => {
  firm.getOrThrow("tasks", taskId);
  return firm.list("taskDocumentRequests", { taskId });
};

function setReceived(firm: Firm, { id, name }: DocumentRequestRecord, received: boolean) {
  const summary = `marked the document ${name} as ${received ? "received" : "awaited"}`;
  return describeRequest(firm, firm.edit("taskDocumentRequests", id, { received }, { summary }));
}

export const taskDocumentRequests = defineHandlers<typeof taskDocumentRequestOperations>({
  "taskDocumentRequests.list": {
    right: "task:view",
    run: ({ firm }, { taskId }) => ({
      items: listRequests(firm, taskId).map((request) => describeRequest(firm, request)),
    }),
  },
  "taskDocumentRequests.create": {
    right: "task:edit",
    run: ({ firm }, { taskId, items }) =>
      firm.runInTransaction(() => {
        const lastSortOrder = listRequests(firm, taskId).at(-1)?.sortOrder ?? 0;
        const newRequests = items.map((item, index) =>
          firm.add("taskDocumentRequests", {
            ...item,
            taskId,
            received: false,
            sortOrder: lastSortOrder + index + 1,
          }),
        );
        return { items: newRequests.map((request) => describeRequest(firm, request)) };
      }),
  },
  "taskDocumentRequests.update": {
    right: "task:edit",
    run: ({ firm }, { id, received }) => {
      const request = firm.getEditableOrThrow("taskDocumentRequests", id);
      return received === undefined ? describeRequest(firm, request) : setReceived(firm, request, received);
    },
  },
  "taskDocumentRequests.markAll": {
    right: "task:edit",
    run: ({ firm }, { taskId, received }) =>
      firm.runInTransaction(() => ({
        items: listRequests(firm, taskId).map((request) => setReceived(firm, request, received)),
      })),
  },
  "taskDocumentRequests.delete": deleteHandler("task:edit", "taskDocumentRequests"),
  "taskDocumentRequests.sendEmail": {
    right: "task:edit",
    run: async (request, { taskId, to, subject, body }) => {
      const { firm, store, settings } = request;
      const task = firm.getEditableOrThrow("tasks", taskId);
      const { portalAddress } = settings;
      // The mail has a link to the portal only if the portal shows document requests and all recipients can sign in
      // there.
      const canSubmit =
        listEnabledPortalTabs(firm).has("documentRequests") &&
        to.every((address) => findPortalCaller(firm.unrestricted, address)?.clients.has(task.clientId));
      const button =
        portalAddress && canSubmit ? { label: "Submit documents", address: portalAddress } : undefined;
      await sendClientMail(request, { to, subject, text: body, button });
      const summary = `asked the client by mail for the documents of the task ${taskTitle(firm, task)}`;
      // The mail was sent, so an error from now on, such as a full disk, is only printed. Otherwise the user might send
      // it again.
      store.afterCommit(() => firm.log("tasks", task, { happened: "documentsRequested", summary }));
      return { sent: true };
    },
  },
});
