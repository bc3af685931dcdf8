import { useQuery } from "@tanstack/react-query";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";

/** The templates of invoices that are issued automatically, newest first. */
export const useRecurringInvoiceTemplates = () =>
  useQuery({
    queryKey: ["recurringInvoiceTemplates", "list"],
    queryFn: async () => (await callApi("recurringInvoiceTemplates.list", {})).items,
  });

export const useCreateRecurringInvoiceTemplate = () => useApiMutation("recurringInvoiceTemplates.create");
export const useUpdateRecurringInvoiceTemplate = () => useApiMutation("recurringInvoiceTemplates.update");
export const useDeleteRecurringInvoiceTemplate = () =>
  useApiMutation("recurringInvoiceTemplates.delete", sendId);
/** Issues the next invoice before its scheduled date. */
export const useGenerateRecurringInvoiceNow = () =>
  useApiMutation("recurringInvoiceTemplates.generateNow", (send, templateId: string) => send({ templateId }));
