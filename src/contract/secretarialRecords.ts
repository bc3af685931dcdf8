import { secretarialRegisters } from "./choices/secretarialRecords";
import {
  emptyOutputSchema,
  idSchema,
  integer,
  itemsOf,
  number,
  object,
  oneOf,
  type Read,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";
import { dataSchema } from "./secretarialCompanies";

const secretarialRegisterSchema = oneOf(secretarialRegisters);

const secretarialRecordFields = {
  companyId: uuid(),
  register: secretarialRegisterSchema,
  /** The entry's values by the register's field keys. */
  data: dataSchema,
};

/** One entry of a company's register. */
export const secretarialRecordSchema = object({
  ...secretarialRecordFields,
  id: uuid(),
  /** As for companies. */
  version: number(),
  createdAt: text(),
  updatedAt: text(),
});
export type SecretarialRecord = Read<typeof secretarialRecordSchema>;

export const createSecretarialRecordInputSchema = object(secretarialRecordFields);
/** An entry stays in its register. */
export const updateSecretarialRecordInputSchema = object({
  id: uuid(),
  version: integer({ positive: true }),
  data: dataSchema,
});
export const listSecretarialRecordsQuerySchema = object({
  companyId: uuid(),
  register: secretarialRegisterSchema.optional(),
});

export const secretarialRecordOperations = {
  "secretarial.records.list": get(
    "/v1/secretarial/records",
    listSecretarialRecordsQuerySchema,
    itemsOf(secretarialRecordSchema),
  ),
  "secretarial.records.create": post(
    "/v1/secretarial/records",
    createSecretarialRecordInputSchema,
    secretarialRecordSchema,
  ),
  "secretarial.records.update": post(
    "/v1/secretarial/records/update",
    updateSecretarialRecordInputSchema,
    secretarialRecordSchema,
  ),
  "secretarial.records.delete": post("/v1/secretarial/records/delete", idSchema, emptyOutputSchema),
};
