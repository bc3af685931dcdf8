import { CIN_PATTERN, MOST_IMPORTED_ENTRIES, secretarialCompanyKinds } from "./choices/secretarialCompanies";
import { secretarialRegisters } from "./choices/secretarialRecords";
import {
  anyValue,
  capitals,
  date,
  editable,
  emptyOutputSchema,
  holdingFiles,
  idSchema,
  integer,
  itemsOf,
  listOf,
  mapOf,
  number,
  object,
  oneOf,
  type Read,
  text,
  trimmed,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const cinSchema = capitals(CIN_PATTERN, "Enter a valid 21-character CIN.");
/** Field values as the register book keeps them. An update sends all of them: what it leaves out is removed. */
export const dataSchema = mapOf(anyValue());

const secretarialCompanyFields = {
  name: trimmed({ min: 1, max: 300 }),
  cin: cinSchema.optional(),
  kind: oneOf(secretarialCompanyKinds),
  incDate: date().optional(),
  /** The letterheads are among it. */
  data: holdingFiles(mapOf(anyValue())).optional(),
};

export const secretarialCompanySchema = object({
  id: uuid(),
  /** Rises with every change. An update names the version it was made on and is refused when that has passed. */
  version: number(),
  name: text(),
  cin: text().optional(),
  kind: oneOf(secretarialCompanyKinds),
  /** The day of incorporation. */
  incDate: text().optional(),
  /** The firm's client that this company is. */
  clientId: uuid().optional(),
  clientName: text().optional(),
  data: dataSchema,
  createdAt: text(),
  updatedAt: text(),
});
export type SecretarialCompany = Read<typeof secretarialCompanySchema>;

export const createSecretarialCompanyInputSchema = object({
  ...secretarialCompanyFields,
  clientId: uuid().optional(),
});
export const updateSecretarialCompanyInputSchema = object({
  ...editable(secretarialCompanyFields),
  id: uuid(),
  version: integer({ positive: true }),
  /** Emptied with null, unlike other texts. */
  cin: cinSchema.nullable().optional(),
});
/** Null ends the link. */
export const linkSecretarialCompanyClientInputSchema = object({ id: uuid(), clientId: uuid().nullable() });

/** A company with its whole register book, as a backup file holds it. */
export const importSecretarialCompanyInputSchema = object({
  company: object(secretarialCompanyFields),
  records: listOf(object({ register: oneOf(secretarialRegisters), data: dataSchema }), {
    max: MOST_IMPORTED_ENTRIES,
  }),
});
export const importSecretarialCompanyOutputSchema = object({
  company: secretarialCompanySchema,
  /** How many entries were stored. */
  imported: integer(),
});

export const secretarialCompanyOperations = {
  "secretarial.companies.list": get(
    "/v1/secretarial/companies",
    object({ search: text({ max: 200 }).optional() }),
    itemsOf(secretarialCompanySchema),
  ),
  "secretarial.companies.create": post(
    "/v1/secretarial/companies",
    createSecretarialCompanyInputSchema,
    secretarialCompanySchema,
  ),
  "secretarial.companies.update": post(
    "/v1/secretarial/companies/update",
    updateSecretarialCompanyInputSchema,
    secretarialCompanySchema,
  ),
  "secretarial.companies.linkClient": post(
    "/v1/secretarial/companies/link-client",
    linkSecretarialCompanyClientInputSchema,
    secretarialCompanySchema,
  ),
  "secretarial.companies.delete": post("/v1/secretarial/companies/delete", idSchema, emptyOutputSchema),
  "secretarial.companies.import": post(
    "/v1/secretarial/companies/import",
    importSecretarialCompanyInputSchema,
    importSecretarialCompanyOutputSchema,
  ),
};
