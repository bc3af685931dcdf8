import {
  date,
  editable,
  emptyOutputSchema,
  fileContentSchema,
  idSchema,
  integer,
  itemsOf,
  madeOf,
  number,
  object,
  type Read,
  storedFileFields,
  text,
  uploadFields,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** From the firm's own lists. */
const slaStatusSchema = text({ min: 1, max: 100 });
const billingFrequencySchema = text({ min: 1, max: 100 });

const clientAgreementFields = {
  documentName: text({ min: 1, max: 300 }),
  status: slaStatusSchema.default("Active"),
  engagementStart: date(),
  /** None for an open-ended engagement. */
  engagementEnd: date().optional(),
  billingFrequency: billingFrequencySchema,
  /** In rupees. */
  retainerFee: number({ min: 0, rupees: true }).optional(),
};

export const clientAgreementSchema = object({
  ...clientAgreementFields,
  id: uuid(),
  clientId: uuid(),
  /** How many files are attached. */
  fileCount: integer(),
  createdAt: text(),
  updatedAt: text(),
});
export type ClientAgreement = Read<typeof clientAgreementSchema>;

export const createClientAgreementInputSchema = object({ ...clientAgreementFields, clientId: uuid() });
export const updateClientAgreementInputSchema = object({
  ...editable(clientAgreementFields),
  id: uuid(),
  madeOf: madeOf(),
});
export const listClientAgreementsQuerySchema = object({ clientId: uuid() });

export const clientAgreementAttachmentSchema = object({ ...storedFileFields, agreementId: uuid() });

export const listClientAgreementAttachmentsQuerySchema = object({ agreementId: uuid() });
export const uploadClientAgreementAttachmentInputSchema = object({ agreementId: uuid(), ...uploadFields });

export const clientAgreementOperations = {
  "clientAgreements.list": get(
    "/v1/client-agreements",
    listClientAgreementsQuerySchema,
    itemsOf(clientAgreementSchema),
  ),
  "clientAgreements.create": post(
    "/v1/client-agreements",
    createClientAgreementInputSchema,
    clientAgreementSchema,
  ),
  "clientAgreements.update": post(
    "/v1/client-agreements/update",
    updateClientAgreementInputSchema,
    clientAgreementSchema,
  ),
  "clientAgreements.delete": post("/v1/client-agreements/delete", idSchema, emptyOutputSchema),
  "clientAgreementAttachments.list": get(
    "/v1/client-agreement-attachments",
    listClientAgreementAttachmentsQuerySchema,
    itemsOf(clientAgreementAttachmentSchema),
  ),
  "clientAgreementAttachments.upload": post(
    "/v1/client-agreement-attachments",
    uploadClientAgreementAttachmentInputSchema,
    clientAgreementAttachmentSchema,
  ),
  "clientAgreementAttachments.detail": get(
    "/v1/client-agreement-attachments/detail",
    idSchema,
    fileContentSchema,
  ),
  "clientAgreementAttachments.delete": post(
    "/v1/client-agreement-attachments/delete",
    idSchema,
    emptyOutputSchema,
  ),
};
