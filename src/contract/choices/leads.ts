export const leadActivityKinds = ["note", "call", "email", "whatsapp"] as const;
export type LeadActivityKind = (typeof leadActivityKinds)[number];
