import { clientStatuses, IMPORT_LIMIT, ledgerEntrySourceTypes } from "./choices/clients";
import {
  coercedInteger,
  dateShapedOrEmpty,
  editable,
  email,
  emptyOutputSchema,
  gstin,
  idSchema,
  itemsOf,
  listOf,
  madeOf,
  mobile,
  number,
  object,
  oneOf,
  type Read,
  text,
  timestamp,
  trimmed,
  uuid,
} from "./fields";
import { importResultSchema } from "./imports";
import { listQuerySchema, paginatedSchema } from "./lists";
import { get, post } from "./operation";

const clientStatusSchema = oneOf(clientStatuses);

/** Where a client, or somebody who may become one, has the business. */
export const placeFields = {
  /** A state's name. */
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
  /** The constitution of the business, from the firm's own list. */
  businessEntity: text({ min: 1, max: 100 }),
  pan: text({ max: 20 }).optional(),
  /** CIN or LLPIN. */
  registrationNo: text({ max: 100 }).optional(),
  currency: text({ max: 20 }).default("Rupees"),
  gstin: gstin().optional(),
  ...placeFields,
  referredBy: text({ max: 200 }).optional(),
  source: text({ max: 100 }).optional(),
  assignedTo: uuid().optional(),
  tan: text({ max: 20 }).optional(),
  udyam: text({ max: 40 }).optional(),
  /** Professional tax, enrolment (PTEC) and registration (PTRC). */
  ptecNumber: text({ max: 40 }).optional(),
  ptrcNumber: text({ max: 40 }).optional(),
  iecNumber: text({ max: 20 }).optional(),
  pfNumber: text({ max: 40 }).optional(),
  esiNumber: text({ max: 40 }).optional(),
  lut: text({ max: 60 }).optional(),
  /** Date of birth or of incorporation. */
  dobDoi: dateShapedOrEmpty().optional(),
  /** These five are as the GSTIN lookup gave them. */
  gstStatus: text({ max: 40 }).optional(),
  gstType: text({ max: 100 }).optional(),
  gstRegistrationDate: text({ max: 20 }).optional(),
  gstPreference: text({ max: 40 }).optional(),
  gstVerifiedAt: timestamp().nullable().optional(),
};

/** What makes a new client; the server numbers one whose code is blank. */
export const newClientFields = { ...clientFields, clientCode: trimmed({ max: 50 }).optional() };

export const clientSchema = object({
  ...clientFields,
  id: uuid(),
  status: clientStatusSchema,
  createdAt: text(),
  updatedAt: text(),
});
export type Client = Read<typeof clientSchema>;

export const createClientInputSchema = object(newClientFields);
export const updateClientInputSchema = object({
  ...editable(clientFields),
  id: uuid(),
  status: clientStatusSchema.optional(),
  madeOf: madeOf(),
});

export const importClientsInputSchema = object({
  rows: listOf(createClientInputSchema, { min: 1, max: IMPORT_LIMIT }),
});

/** A line of a client's statement. Amounts are rupees. */
export const ledgerEntrySchema = object({
  id: text(),
  date: text(),
  particulars: text(),
  reference: text().optional(),
  billingOrg: text(),
  billingOrgId: uuid().optional(),
  debit: number(),
  credit: number(),
  /** What the client owes after this line. */
  balance: number(),
  sourceType: oneOf(ledgerEntrySourceTypes),
  sourceId: uuid().optional(),
});
export type LedgerEntry = Read<typeof ledgerEntrySchema>;

export const getClientLedgerQuerySchema = object({
  /** The client. */
  id: uuid(),
  /** The financial year by its first year. */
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
  "clients.getLedger": get("/v1/clients/ledger", getClientLedgerQuerySchema, itemsOf(ledgerEntrySchema)),
};
