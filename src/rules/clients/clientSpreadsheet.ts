import type { Client } from "@/contract/clients";
import type { Input } from "@/contract/registry";
import { type Column, EMAIL_ALIASES, MOBILE_ALIASES } from "@/rules/imports/columns";
import type { Row } from "@/rules/imports/readSheet";

type NewClient = Input<"clients.create">;

type SheetClient = Client & { creationDate: string };

/** The columns of exported and imported client lists. */
const COLUMNS: (Column & { field: keyof SheetClient })[] = [
  {
    heading: "Client ID",
    field: "clientCode",
    aliases: ["Client Code", "Client Number", "Customer ID", "Customer Code"],
    isRequired: true,
  },
  {
    heading: "Business Name",
    field: "businessName",
    aliases: [
      "Client Name",
      "Client",
      "Name of Client",
      "Name of the Client",
      "Customer Name",
      "Company Name",
      "Firm Name",
      "Trade Name",
      "Party Name",
      "Name",
    ],
    isRequired: true,
  },
  { heading: "Legal Name", field: "legalName", aliases: ["Legal Name of Business", "Registered Name"] },
  { heading: "Contact Name", field: "contactName", aliases: ["Contact Person", "Contact Person Name"] },
  { heading: "Email", field: "email", aliases: EMAIL_ALIASES },
  { heading: "Mobile No", field: "mobile", aliases: MOBILE_ALIASES },
  { heading: "Created On", field: "creationDate" },
  { heading: "Business PAN", field: "pan", aliases: ["PAN", "PAN Number", "PAN Card Number"] },
  {
    heading: "Registration No",
    field: "registrationNo",
    aliases: ["Reg No", "CIN", "CIN Number", "LLPIN", "CIN/LLPIN"],
  },
  {
    heading: "Business Entity",
    field: "businessEntity",
    aliases: ["Entity", "Entity Type", "Type of Entity", "Business Type", "Constitution"],
    isRequired: true,
  },
  { heading: "Currency", field: "currency" },
  {
    heading: "GSTIN",
    field: "gstin",
    aliases: ["GST", "GST Number", "GSTIN Number", "GSTIN/UIN", "GST Registration No"],
  },
  { heading: "Place Of Supply", field: "placeOfSupply" },
  { heading: "Address Line 1", field: "addressLine1", aliases: ["Address", "Address 1"] },
  { heading: "Address Line 2", field: "addressLine2", aliases: ["Address 2"] },
  { heading: "City", field: "city", aliases: ["Town"] },
  { heading: "State", field: "state", aliases: ["State Name"] },
  { heading: "Country", field: "country" },
  { heading: "Pin code", field: "pincode", aliases: ["PIN", "PIN Number", "Postal Code", "Zip Code", "ZIP"] },
  { heading: "Status", field: "status" },
];

/** An import has no creation date and status. The server sets them for a new client. */
export const clientImportColumns = COLUMNS.filter(
  ({ field }) => field !== "creationDate" && field !== "status",
);

export const clientToExportRow = (client: SheetClient) =>
  Object.fromEntries(COLUMNS.map(({ heading, field }) => [heading, client[field]]));

/** Converts a row into a new client, or explains why it can't be imported. */
export function mapRow(row: Row, rowNumber: number) {
  // Mobile numbers and PIN codes are often stored as numbers in a spreadsheet.
  const getText = ({ heading }: Column) => String(row[heading] ?? "").trim();
  const missing = clientImportColumns.find((column) => column.isRequired && !getText(column));
  if (missing) return { rowNumber, error: `Missing ${missing.heading}.` };

  // Some lists have "Unregistered supplier" or "Composition" instead of a GSTIN.
  const filledColumns = clientImportColumns.filter((column) =>
    (column.field === "gstin" ? /\d/ : /./).test(getText(column)),
  );
  const input = Object.fromEntries(filledColumns.map((column) => [column.field, getText(column)]));
  return { rowNumber, input: { legalName: input.businessName, ...input } as NewClient };
}
