import type { RecurringInvoiceFrequency } from "@/contract/constants/recurringInvoiceTemplates";

export const FREQUENCY_LABEL: Record<RecurringInvoiceFrequency, string> = {
  monthly: "Monthly",
  quarterly: "Quarterly",
  half_yearly: "Half-Yearly",
  yearly: "Yearly",
};
