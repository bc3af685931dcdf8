export const licenseStatuses = ["Active", "Expiring soon", "Expired"] as const;
export type LicenseStatus = (typeof licenseStatuses)[number];
