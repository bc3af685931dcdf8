export const identifierKinds = ["email", "mobile"] as const;
export type IdentifierKind = (typeof identifierKinds)[number];

/** Only a user whose firm is "active" gets its workspace. */
export const tenantApprovalStatuses = ["pending_approval", "active", "rejected", "suspended"] as const;
export type TenantApprovalStatus = (typeof tenantApprovalStatuses)[number];
