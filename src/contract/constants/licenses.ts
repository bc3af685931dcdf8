export const licenseStatuses = ["Active", "Expiring soon", "Expired"] as const;
