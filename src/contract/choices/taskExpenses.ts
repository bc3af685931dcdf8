export const taskExpenseTransactionTypes = ["Billable to Client", "Non-Billable"] as const;

export const taskExpensePaymentTypes = ["Cash", "Bank Transfer", "UPI", "Card", "Cheque"] as const;

/** Who paid. */
export const taskExpenseIncurredBy = ["Employee", "Firm"] as const;

export const taskExpenseStatuses = ["Pending", "Approved", "Rejected"] as const;
