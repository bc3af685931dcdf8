export const taskExpenseTransactionTypes = ["Billable to Client", "Non-Billable"] as const;
export type TaskExpenseTransactionType = (typeof taskExpenseTransactionTypes)[number];

export const taskExpensePaymentTypes = ["Cash", "Bank Transfer", "UPI", "Card", "Cheque"] as const;
export type TaskExpensePaymentType = (typeof taskExpensePaymentTypes)[number];

/** Who paid. */
export const taskExpenseIncurredBy = ["Employee", "Firm"] as const;
export type TaskExpenseIncurredBy = (typeof taskExpenseIncurredBy)[number];

export const taskExpenseStatuses = ["Pending", "Approved", "Rejected"] as const;
export type TaskExpenseStatus = (typeof taskExpenseStatuses)[number];
