/** A "Client DSC" belongs to a contact of the client, an "Organisational DSC" to the client itself. */
export const dscTypes = ["Client DSC", "Organisational DSC"] as const;
export type DscType = (typeof dscTypes)[number];

export const dscClasses = ["Class 2", "Class 3"] as const;

export const dscStatuses = ["Active", "Expiring soon", "Expired"] as const;
export type DscStatus = (typeof dscStatuses)[number];
