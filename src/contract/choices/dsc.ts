/** Held by one of the client's contacts, or issued in the client's own name. */
export const dscTypes = ["Client DSC", "Organisational DSC"] as const;
export type DscType = (typeof dscTypes)[number];

export const dscClasses = ["Class 2", "Class 3"] as const;

export const dscStatuses = ["Active", "Expiring soon", "Expired"] as const;
export type DscStatus = (typeof dscStatuses)[number];
