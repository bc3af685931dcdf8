import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const invoiceLinksHttpSource = {
  listTaskLinks: async (invoiceId: string) => (await callApi("invoiceTaskLinks.list", { invoiceId })).items,
  listUserLinks: async (invoiceId: string) => (await callApi("invoiceUserLinks.list", { invoiceId })).items,
  listFollowUps: async (invoiceId: string) => (await callApi("invoiceFollowUps.list", { invoiceId })).items,
};

export const useInvoiceTaskLinks = (invoiceId: string) =>
  useQueryById(["invoiceLinks", "tasks"], invoiceLinksHttpSource.listTaskLinks, invoiceId);
export const useAddInvoiceTaskLink = (invoiceId: string) =>
  useApiMutation("invoiceTaskLinks.add", (send, taskId: string) => send({ invoiceId, taskId }));
export const useRemoveInvoiceTaskLink = () => useApiMutation("invoiceTaskLinks.remove", sendId);

/** The staff members who look after an invoice. */
export const useInvoiceUserLinks = (invoiceId: string) =>
  useQueryById(["invoiceLinks", "users"], invoiceLinksHttpSource.listUserLinks, invoiceId);
export const useAddInvoiceUserLink = (invoiceId: string) =>
  useApiMutation("invoiceUserLinks.add", (send, userId: string) => send({ invoiceId, userId }));
export const useRemoveInvoiceUserLink = () => useApiMutation("invoiceUserLinks.remove", sendId);

/** The dates on which to remind the client of an unpaid invoice. */
export const useInvoiceFollowUps = (invoiceId: string) =>
  useQueryById(["invoiceLinks", "followUps"], invoiceLinksHttpSource.listFollowUps, invoiceId);
export const useCreateInvoiceFollowUp = (invoiceId: string) =>
  useApiMutation("invoiceFollowUps.create", (send, followUp: { dueDate: string; note?: string }) =>
    send({ invoiceId, ...followUp }),
  );
export const useSetInvoiceFollowUpCompleted = () => useApiMutation("invoiceFollowUps.setCompleted");
export const useDeleteInvoiceFollowUp = () => useApiMutation("invoiceFollowUps.delete", sendId);
