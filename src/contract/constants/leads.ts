export const leadActivityKinds = ["note", "call", "email", "whatsapp"] as const;
export type LeadActivityKind = (typeof leadActivityKinds)[number];

/** Firms can define their own stages and statuses, but only these two close a lead. */
export const CONVERTED_STAGE = "Converted";
export const LOST_STATUS = "Lost";
