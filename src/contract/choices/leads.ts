export const leadActivityKinds = ["note", "call", "email", "whatsapp"] as const;
export type LeadActivityKind = (typeof leadActivityKinds)[number];

/** Whatever else a firm calls its stages and statuses, these two close a lead. */
export const CONVERTED_STAGE = "Converted";
export const LOST_STATUS = "Lost";
