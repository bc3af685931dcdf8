import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

const invoiceLinksHttpSource = {
  listTaskLinks: async (invoiceId: string) => (await callApi("invoiceTaskLinks.list", { invoiceId })).items,
  listUserLinks: async (invoiceId: string) => (await callApi("invoiceUserLinks.list", { invoiceId })).items,
  listFollowUps: async (invoiceId: string) => (await callApi("invoiceFollowUps.list", { invoiceId })).items,
};

export const useInvoiceTaskLinks = (invoiceId: string) =>
  useById(["invoiceLinks", "tasks"], invoiceLinksHttpSource.listTaskLinks, invoiceId);
export const useAddInvoiceTaskLink = (invoiceId: string) =>
  useChange((taskId: string) => callApi("invoiceTaskLinks.add", { invoiceId, taskId }), "invoice-task-links");
export const useRemoveInvoiceTaskLink = () =>
  useChange((id: string) => callApi("invoiceTaskLinks.remove", { id }), "invoice-task-links");

/** The people of the firm who look after an invoice. */
export const useInvoiceUserLinks = (invoiceId: string) =>
  useById(["invoiceLinks", "users"], invoiceLinksHttpSource.listUserLinks, invoiceId);
export const useAddInvoiceUserLink = (invoiceId: string) =>
  useChange((userId: string) => callApi("invoiceUserLinks.add", { invoiceId, userId }), "invoice-user-links");
export const useRemoveInvoiceUserLink = () =>
  useChange((id: string) => callApi("invoiceUserLinks.remove", { id }), "invoice-user-links");

/** When to ask for an invoice's payment. */
export const useInvoiceFollowUps = (invoiceId: string) =>
  useById(["invoiceLinks", "followUps"], invoiceLinksHttpSource.listFollowUps, invoiceId);
export const useCreateInvoiceFollowUp = (invoiceId: string) =>
  useChange(
    (followUp: { dueDate: string; note?: string }) =>
      callApi("invoiceFollowUps.create", { invoiceId, ...followUp }),
    "invoice-follow-ups",
  );
export const useSetInvoiceFollowUpCompleted = () =>
  useChange(
    (change: { id: string; completed: boolean }) => callApi("invoiceFollowUps.setCompleted", change),
    "invoice-follow-ups",
  );
export const useDeleteInvoiceFollowUp = () =>
  useChange((id: string) => callApi("invoiceFollowUps.delete", { id }), "invoice-follow-ups");
