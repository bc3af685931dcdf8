import {
  emptyOutputSchema,
  idSchema,
  integer,
  itemsOf,
  object,
  type Read,
  text,
  uploadFields,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** A file attached to a register's entry. */
export const secretarialDocumentSchema = object({
  id: uuid(),
  recordId: uuid(),
  /** Which of the register's documents it is; there may be several of one kind. */
  slot: text(),
  fileName: text(),
  mimeType: text(),
  sizeBytes: integer(),
  createdAt: text(),
});
export type SecretarialDocument = Read<typeof secretarialDocumentSchema>;

export const uploadSecretarialDocumentInputSchema = object({
  ...uploadFields,
  recordId: uuid(),
  slot: text({ min: 1, max: 100 }),
});
export const getSecretarialDocumentOutputSchema = object({
  fileName: text(),
  mimeType: text(),
  base64Data: text(),
});

export const secretarialDocumentOperations = {
  "secretarial.documents.list": get(
    "/v1/secretarial/documents",
    object({ companyId: uuid() }),
    itemsOf(secretarialDocumentSchema),
  ),
  "secretarial.documents.upload": post(
    "/v1/secretarial/documents",
    uploadSecretarialDocumentInputSchema,
    secretarialDocumentSchema,
  ),
  "secretarial.documents.get": get(
    "/v1/secretarial/documents/detail",
    idSchema,
    getSecretarialDocumentOutputSchema,
  ),
  "secretarial.documents.delete": post("/v1/secretarial/documents/delete", idSchema, emptyOutputSchema),
};
