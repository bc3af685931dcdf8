export const recurringInvoiceFrequencies = ["monthly", "quarterly", "half_yearly", "yearly"] as const;
export type RecurringInvoiceFrequency = (typeof recurringInvoiceFrequencies)[number];
