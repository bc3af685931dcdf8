export const clientStatuses = ["Active", "Inactive"] as const;
export type ClientStatus = (typeof clientStatuses)[number];

/** How many clients one import takes. */
export const IMPORT_LIMIT = 2000;

export const CURRENCIES = [
  { value: "Rupees", label: "Rupees INR ₹" },
  { value: "US Dollar", label: "US Dollar $" },
  { value: "Euro", label: "Euro €" },
  { value: "Pound", label: "Pound £" },
];
export const COUNTRIES = ["India", "United Arab Emirates", "Singapore", "United States"];

/** What puts a line into a client's ledger. */
export const ledgerEntrySourceTypes = ["invoice", "payment", "opening"] as const;
