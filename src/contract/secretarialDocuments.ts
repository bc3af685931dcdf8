import {
  emptyOutputSchema,
  type Infer,
  idSchema,
  integer,
  itemsSchema,
  object,
  text,
  uploadFields,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** A file that is attached to a register entry. */
export const secretarialDocumentSchema = object({
  id: uuid(),
  recordId: uuid(),
  /** The kind of document, such as "instrument". An entry can have several documents of one kind. */
  slot: text(),
  fileName: text(),
  mimeType: text(),
  sizeBytes: integer(),
  createdAt: text(),
});
export type SecretarialDocument = Infer<typeof secretarialDocumentSchema>;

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
    itemsSchema(secretarialDocumentSchema),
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
