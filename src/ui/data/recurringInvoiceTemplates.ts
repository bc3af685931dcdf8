import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useChange } from "./engine/useChange";

/** What the firm bills by itself, the newest first. */
export const useRecurringInvoiceTemplates = () =>
  useQuery({
    queryKey: ["recurringInvoiceTemplates", "list"],
    queryFn: async () => (await callApi("recurringInvoiceTemplates.list", {})).items,
  });

export const useCreateRecurringInvoiceTemplate = () =>
  useChange(
    (input: PageInput<"recurringInvoiceTemplates.create">) =>
      callApi("recurringInvoiceTemplates.create", input),
    "recurring-invoice-templates",
  );
export const useUpdateRecurringInvoiceTemplate = () =>
  useChange(
    (changes: PageInput<"recurringInvoiceTemplates.update">) =>
      callApi("recurringInvoiceTemplates.update", changes),
    "recurring-invoice-templates",
  );
export const useDeleteRecurringInvoiceTemplate = () =>
  useChange(
    (id: string) => callApi("recurringInvoiceTemplates.delete", { id }),
    "recurring-invoice-templates",
  );
/** Issues the next invoice before its day. */
export const useGenerateRecurringInvoiceNow = () =>
  useChange(
    (templateId: string) => callApi("recurringInvoiceTemplates.generateNow", { templateId }),
    "recurring-invoice-templates",
  );
