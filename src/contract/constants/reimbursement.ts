export const reimbursementStatuses = ["pending", "approved", "rejected", "paid"] as const;
export type ReimbursementStatus = (typeof reimbursementStatuses)[number];
