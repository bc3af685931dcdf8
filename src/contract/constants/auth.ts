export const identifierKinds = ["email", "mobile"] as const;
export type IdentifierKind = (typeof identifierKinds)[number];

/** Only users of an "active" firm can open its workspace. */
export const tenantApprovalStatuses = ["pending_approval", "active", "rejected", "suspended"] as const;
export type TenantApprovalStatus = (typeof tenantApprovalStatuses)[number];
