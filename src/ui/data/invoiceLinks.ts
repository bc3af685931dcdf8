import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";

const invoiceLinksHttpSource = {
  listTaskLinks: async (invoiceId: string) => (await callApi("invoiceTaskLinks.list", { invoiceId })).items,
  listUserLinks: async (invoiceId: string) => (await callApi("invoiceUserLinks.list", { invoiceId })).items,
  listFollowUps: async (invoiceId: string) => (await callApi("invoiceFollowUps.list", { invoiceId })).items,
};

export const useInvoiceTaskLinks = (invoiceId: string) =>
  useById(["invoiceLinks", "tasks"], invoiceLinksHttpSource.listTaskLinks, invoiceId);
export const useAddInvoiceTaskLink = (invoiceId: string) =>
  useChange("invoiceTaskLinks.add", (send, taskId: string) => send({ invoiceId, taskId }));
export const useRemoveInvoiceTaskLink = () => useChange("invoiceTaskLinks.remove", byId);

/** The people of the firm who look after an invoice. */
export const useInvoiceUserLinks = (invoiceId: string) =>
  useById(["invoiceLinks", "users"], invoiceLinksHttpSource.listUserLinks, invoiceId);
export const useAddInvoiceUserLink = (invoiceId: string) =>
  useChange("invoiceUserLinks.add", (send, userId: string) => send({ invoiceId, userId }));
export const useRemoveInvoiceUserLink = () => useChange("invoiceUserLinks.remove", byId);

/** When to ask for an invoice's payment. */
export const useInvoiceFollowUps = (invoiceId: string) =>
  useById(["invoiceLinks", "followUps"], invoiceLinksHttpSource.listFollowUps, invoiceId);
export const useCreateInvoiceFollowUp = (invoiceId: string) =>
  useChange("invoiceFollowUps.create", (send, followUp: { dueDate: string; note?: string }) =>
    send({ invoiceId, ...followUp }),
  );
export const useSetInvoiceFollowUpCompleted = () => useChange("invoiceFollowUps.setCompleted");
export const useDeleteInvoiceFollowUp = () => useChange("invoiceFollowUps.delete", byId);
