export const billingOrgStatuses = ["active", "inactive"] as const;
export type BillingOrgStatus = (typeof billingOrgStatuses)[number];
