import { useQuery } from "@tanstack/react-query";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";

/** What the firm bills by itself, the newest first. */
export const useRecurringInvoiceTemplates = () =>
  useQuery({
    queryKey: ["recurringInvoiceTemplates", "list"],
    queryFn: async () => (await callApi("recurringInvoiceTemplates.list", {})).items,
  });

export const useCreateRecurringInvoiceTemplate = () => useChange("recurringInvoiceTemplates.create");
export const useUpdateRecurringInvoiceTemplate = () => useChange("recurringInvoiceTemplates.update");
export const useDeleteRecurringInvoiceTemplate = () => useChange("recurringInvoiceTemplates.delete", byId);
/** Issues the next invoice before its day. */
export const useGenerateRecurringInvoiceNow = () =>
  useChange("recurringInvoiceTemplates.generateNow", (send, templateId: string) => send({ templateId }));
