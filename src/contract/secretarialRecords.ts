import { secretarialRegisters } from "./constants/secretarialRecords";
import {
  emptyOutputSchema,
  type Infer,
  idSchema,
  integer,
  itemsSchema,
  number,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";
import { dataSchema } from "./secretarialCompanies";

const secretarialRegisterSchema = oneOf(secretarialRegisters);

const secretarialRecordFields = {
  companyId: uuid(),
  register: secretarialRegisterSchema,
  /** The values of the entry, by the keys of the register's fields. */
  data: dataSchema,
};

/** An entry in a register of a company. */
export const secretarialRecordSchema = object({
  ...secretarialRecordFields,
  id: uuid(),
  /** Increases with every change. The server refuses an update that names an older version. */
  version: number(),
  createdAt: text(),
  updatedAt: text(),
});
export type SecretarialRecord = Infer<typeof secretarialRecordSchema>;

export const createSecretarialRecordInputSchema = object(secretarialRecordFields);
/** An entry can't be moved to another register. */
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
    itemsSchema(secretarialRecordSchema),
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
