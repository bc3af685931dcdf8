export const bankAccountTypes = ["Current", "Savings"] as const;
