export const taskExpenseTransactionTypes = ["Billable to Client", "Non-Billable"] as const;

export const taskExpensePaymentTypes = ["Cash", "Bank Transfer", "UPI", "Card", "Cheque"] as const;

/** Who paid the expense. */
export const taskExpenseIncurredBy = ["Employee", "Firm"] as const;

export const taskExpenseStatuses = ["Pending", "Approved", "Rejected"] as const;
