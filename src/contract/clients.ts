import { CLIENT_IMPORT_LIMIT, clientStatuses, ledgerEntrySourceTypes } from "./constants/clients";
import {
  coercedInteger,
  dateFormattedTextOrEmpty,
  editableFields,
  email,
  emptyOutputSchema,
  gstin,
  type Infer,
  idSchema,
  itemsSchema,
  listOf,
  madeOf,
  mobile,
  number,
  object,
  oneOf,
  text,
  timestamp,
  trimmedText,
  uuid,
} from "./fields";
import { importResultSchema } from "./imports";
import { listQuerySchema, paginatedSchema } from "./lists";
import { get, post } from "./operation";

const clientStatusSchema = oneOf(clientStatuses);

/** The business address of a client or lead. */
export const businessAddressFields = {
  /** The name of a state. */
  placeOfSupply: text({ max: 100 }).optional(),
  addressLine1: text({ max: 300 }).optional(),
  addressLine2: text({ max: 300 }).optional(),
  city: text({ max: 100 }).optional(),
  state: text({ max: 100 }).optional(),
  country: text({ max: 100 }).optional(),
  pincode: text({ max: 20 }).optional(),
};

const clientFields = {
  /** The firm's own code for the client. */
  clientCode: text({ min: 1, max: 50 }),
  businessName: text({ min: 1, max: 300 }),
  legalName: text({ min: 1, max: 300 }),
  contactName: text({ max: 200 }).optional(),
  email: email(320).optional(),
  mobile: mobile({ max: 20 }).optional(),
  /** The legal form, such as "Trust". The options are in the firm's settings. */
  businessEntity: text({ min: 1, max: 100 }),
  pan: text({ max: 20 }).optional(),
  /** The registration number of a company (CIN) or of a limited liability partnership (LLPIN). */
  registrationNo: text({ max: 100 }).optional(),
  currency: text({ max: 20 }).default("Rupees"),
  gstin: gstin().optional(),
  ...businessAddressFields,
  referredBy: text({ max: 200 }).optional(),
  source: text({ max: 100 }).optional(),
  assignedTo: uuid().optional(),
  tan: text({ max: 20 }).optional(),
  udyam: text({ max: 40 }).optional(),
  /** Professional tax numbers: `ptecNumber` for enrolment, `ptrcNumber` for registration. */
  ptecNumber: text({ max: 40 }).optional(),
  ptrcNumber: text({ max: 40 }).optional(),
  iecNumber: text({ max: 20 }).optional(),
  pfNumber: text({ max: 40 }).optional(),
  esiNumber: text({ max: 40 }).optional(),
  lut: text({ max: 60 }).optional(),
  /** The date of birth or of incorporation. */
  dobDoi: dateFormattedTextOrEmpty().optional(),
  /** The GSTIN lookup fills in this field and the next four. */
  gstStatus: text({ max: 40 }).optional(),
  gstType: text({ max: 100 }).optional(),
  gstRegistrationDate: text({ max: 20 }).optional(),
  gstPreference: text({ max: 40 }).optional(),
  gstVerifiedAt: timestamp().nullable().optional(),
};

/** The server assigns a code if `clientCode` is blank. */
export const newClientFields = { ...clientFields, clientCode: trimmedText({ max: 50 }).optional() };

export const clientSchema = object({
  ...clientFields,
  id: uuid(),
  status: clientStatusSchema,
  createdAt: text(),
  updatedAt: text(),
});
export type Client = Infer<typeof clientSchema>;

export const createClientInputSchema = object(newClientFields);
export const updateClientInputSchema = object({
  ...editableFields(clientFields),
  id: uuid(),
  status: clientStatusSchema.optional(),
  madeOf: madeOf(),
});

export const importClientsInputSchema = object({
  rows: listOf(createClientInputSchema, { min: 1, max: CLIENT_IMPORT_LIMIT }),
});

/** An entry in a client's account statement. Amounts are in rupees. */
export const ledgerEntrySchema = object({
  id: text(),
  date: text(),
  particulars: text(),
  reference: text().optional(),
  billingOrg: text(),
  billingOrgId: uuid().optional(),
  debit: number(),
  credit: number(),
  /** What the client owes after this entry. */
  balance: number(),
  sourceType: oneOf(ledgerEntrySourceTypes),
  sourceId: uuid().optional(),
});
export type LedgerEntry = Infer<typeof ledgerEntrySchema>;

export const getClientLedgerQuerySchema = object({
  /** The client's id. */
  id: uuid(),
  /** The year in which the financial year starts. */
  fy: coercedInteger({ min: 2000, max: 2100 }).optional(),
  billingOrgId: uuid().optional(),
});

export const clientOperations = {
  "clients.create": post("/v1/clients", createClientInputSchema, clientSchema),
  "clients.list": get("/v1/clients", listQuerySchema, paginatedSchema(clientSchema)),
  "clients.get": get("/v1/clients/detail", idSchema, clientSchema),
  "clients.update": post("/v1/clients/update", updateClientInputSchema, clientSchema),
  "clients.delete": post("/v1/clients/delete", idSchema, emptyOutputSchema),
  "clients.import": post("/v1/clients/import", importClientsInputSchema, importResultSchema),
  "clients.getLedger": get("/v1/clients/ledger", getClientLedgerQuerySchema, itemsSchema(ledgerEntrySchema)),
};
