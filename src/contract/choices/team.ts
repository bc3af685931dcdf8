/** "suspended" is a deactivated member, who can be let in again; "disabled" is one who has resigned. */
export const staffStatuses = ["invited", "active", "suspended", "disabled"] as const;
export type StaffStatus = (typeof staffStatuses)[number];

/** How many members one import takes. */
export const STAFF_IMPORT_LIMIT = 500;
