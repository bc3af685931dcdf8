import {
  emptyOutputSchema,
  fileContentSchema,
  idSchema,
  itemsSchema,
  object,
  storedFileFields,
  uploadFields,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** A file that the client can see in the client portal. */
export const clientDocumentSchema = object({ ...storedFileFields, clientId: uuid() });

export const listClientDocumentsQuerySchema = object({ clientId: uuid() });
export const uploadClientDocumentInputSchema = object({ clientId: uuid(), ...uploadFields });

export const clientDocumentOperations = {
  "clientDocuments.list": get(
    "/v1/client-documents",
    listClientDocumentsQuerySchema,
    itemsSchema(clientDocumentSchema),
  ),
  "clientDocuments.upload": post(
    "/v1/client-documents",
    uploadClientDocumentInputSchema,
    clientDocumentSchema,
  ),
  "clientDocuments.get": get("/v1/client-documents/detail", idSchema, fileContentSchema),
  "clientDocuments.delete": post("/v1/client-documents/delete", idSchema, emptyOutputSchema),
};
