import type { Client } from "@/contract/clients";
import type { Input } from "@/contract/registry";

type NewClient = Input<"clients.create">;

type SheetClient = Client & { creationDate: string };

/** The columns of the clients' spreadsheet. An exported one can be imported again. */
const COLUMNS: [header: string, field: keyof SheetClient][] = [
  ["Client ID", "clientCode"],
  ["Business Name", "businessName"],
  ["Legal Name", "legalName"],
  ["Contact Name", "contactName"],
  ["Email", "email"],
  ["Mobile No", "mobile"],
  ["Created On", "creationDate"],
  ["Business PAN", "pan"],
  ["Registration No", "registrationNo"],
  ["Business Entity", "businessEntity"],
  ["Currency", "currency"],
  ["GSTIN", "gstin"],
  ["Place Of Supply", "placeOfSupply"],
  ["Address Line 1", "addressLine1"],
  ["Address Line 2", "addressLine2"],
  ["City", "city"],
  ["State", "state"],
  ["Country", "country"],
  ["Pin code", "pincode"],
  ["Status", "status"],
];

/** The server settles these two for a new client. */
const NOT_IMPORTED: readonly string[] = ["creationDate", "status"];
const REQUIRED = ["Client ID", "Business Name", "Business Entity"];

export const clientToExportRow = (client: SheetClient) =>
  Object.fromEntries(COLUMNS.map(([header, field]) => [header, client[field]]));

export const headerOf = (field: string) => COLUMNS.find(([, name]) => name === field)?.[0];

/** The client that a row makes, or why it makes none. */
export function mapRow(row: Record<string, string | number | boolean | undefined>, rowNumber: number) {
  // Numbers are what a spreadsheet makes of mobile numbers and PIN codes: the client gets the digits one sees.
  const textIn = (header: string) => String(row[header] ?? "").trim();
  const missing = REQUIRED.find((header) => !textIn(header));
  if (missing) return { rowNumber, error: `Missing ${missing}.` };

  const filled = COLUMNS.filter(([header, field]) => textIn(header) && !NOT_IMPORTED.includes(field));
  const input = Object.fromEntries(filled.map(([header, field]) => [field, textIn(header)]));
  return { rowNumber, input: { legalName: input.businessName, ...input } as NewClient };
}
