import { CIN_PATTERN, MAX_IMPORTED_ENTRIES, secretarialCompanyKinds } from "./constants/secretarialCompanies";
import { secretarialRegisters } from "./constants/secretarialRecords";
import {
  anyValue,
  date,
  editableFields,
  emptyOutputSchema,
  type Infer,
  idSchema,
  integer,
  itemsSchema,
  listOf,
  madeOf,
  mapOf,
  markContainingFiles,
  number,
  object,
  oneOf,
  text,
  trimmedText,
  upperCaseText,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const cinSchema = upperCaseText(CIN_PATTERN, "Enter a valid 21-character CIN.");
/**
 * The values of a company or register entry, by field. An update must contain all of them, because missing ones are
 * deleted.
 */
export const dataSchema = mapOf(anyValue());

const secretarialCompanyFields = {
  name: trimmedText({ min: 1, max: 300 }),
  cin: cinSchema.optional(),
  kind: oneOf(secretarialCompanyKinds),
  incDate: date().optional(),
  /** Also contains the company's letterheads. */
  data: markContainingFiles(mapOf(anyValue())).optional(),
};

export const secretarialCompanySchema = object({
  id: uuid(),
  /** Increases with every change. The server refuses an update that names an older version. */
  version: number(),
  name: text(),
  cin: text().optional(),
  kind: oneOf(secretarialCompanyKinds),
  /** The day of incorporation. */
  incDate: text().optional(),
  /** The id of the company as a client of the firm. Absent if it isn't one. */
  clientId: uuid().optional(),
  clientName: text().optional(),
  data: dataSchema,
  createdAt: text(),
  updatedAt: text(),
});
export type SecretarialCompany = Infer<typeof secretarialCompanySchema>;

export const createSecretarialCompanyInputSchema = object({
  ...secretarialCompanyFields,
  clientId: uuid().optional(),
});
export const updateSecretarialCompanyInputSchema = object({
  ...editableFields(secretarialCompanyFields),
  id: uuid(),
  version: integer({ positive: true }),
  /** Cleared with null, unlike other texts. */
  cin: cinSchema.nullable().optional(),
});
/** If `clientId` is null, the link is removed. */
export const linkSecretarialCompanyClientInputSchema = object({
  id: uuid(),
  clientId: uuid().nullable(),
  madeOf: madeOf(),
});

/** A company with all its register entries, as in a backup file. */
export const importSecretarialCompanyInputSchema = object({
  company: object(secretarialCompanyFields),
  records: listOf(object({ register: oneOf(secretarialRegisters), data: dataSchema }), {
    max: MAX_IMPORTED_ENTRIES,
  }),
});
export const importSecretarialCompanyOutputSchema = object({
  company: secretarialCompanySchema,
  /** The number of register entries that were stored. */
  imported: integer(),
});

export const secretarialCompanyOperations = {
  "secretarial.companies.list": get(
    "/v1/secretarial/companies",
    object({ search: text({ max: 200 }).optional() }),
    itemsSchema(secretarialCompanySchema),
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
