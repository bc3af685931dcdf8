export const bankAccountTypes = ["Current", "Savings"] as const;
export type BankAccountType = (typeof bankAccountTypes)[number];
