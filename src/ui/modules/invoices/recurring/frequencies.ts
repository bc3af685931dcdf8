import type { RecurringInvoiceFrequency } from "@/contract/choices/recurringInvoiceTemplates";

export const FREQUENCY_LABEL: Record<RecurringInvoiceFrequency, string> = {
  monthly: "Monthly",
  quarterly: "Quarterly",
  half_yearly: "Half-Yearly",
  yearly: "Yearly",
};
