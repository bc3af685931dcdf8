export const clientStatuses = ["Active", "Inactive"] as const;
export type ClientStatus = (typeof clientStatuses)[number];

/** What puts a line into a client's ledger. */
export const ledgerEntrySourceTypes = ["invoice", "payment", "opening"] as const;
export type LedgerEntrySourceType = (typeof ledgerEntrySourceTypes)[number];
