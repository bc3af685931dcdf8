export const clientStatuses = ["Active", "Inactive"] as const;
export type ClientStatus = (typeof clientStatuses)[number];

export const CLIENT_IMPORT_LIMIT = 2000;

export const CURRENCIES = [
  { value: "Rupees", label: "Rupees INR ₹" },
  { value: "US Dollar", label: "US Dollar $" },
  { value: "Euro", label: "Euro €" },
  { value: "Pound", label: "Pound £" },
];
export const COUNTRIES = ["India", "United Arab Emirates", "Singapore", "United States"];

/** "opening" is the balance at the start of the financial year. */
export const ledgerEntrySourceTypes = ["invoice", "payment", "opening"] as const;
