export const taskStatuses = [
  "Pending",
  "In Progress",
  "Sent for Review",
  "Return for Correction",
  "Completed",
  "On Hold",
  "Cancelled",
] as const;
export type TaskStatus = (typeof taskStatuses)[number];

export const taskBillingStatuses = ["Billed", "Not Billed"] as const;

export const taskPaymentStatuses = ["Paid", "Not Paid"] as const;

export const taskFilingStatuses = ["Filed", "Not Filed", "Not Applicable"] as const;
