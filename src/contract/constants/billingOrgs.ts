export const billingOrgStatuses = ["active", "inactive"] as const;
