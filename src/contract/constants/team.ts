/** A "suspended" staff member was deactivated and can be reactivated. A "disabled" one has resigned. */
export const staffStatuses = ["invited", "active", "suspended", "disabled"] as const;
export type StaffStatus = (typeof staffStatuses)[number];

export const STAFF_IMPORT_LIMIT = 500;
