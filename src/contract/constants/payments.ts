export const paymentMethods = ["Cash", "Cheque", "Bank Transfer", "UPI", "Card", "Other"] as const;
export type PaymentMethod = (typeof paymentMethods)[number];
