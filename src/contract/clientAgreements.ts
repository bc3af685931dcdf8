import {
  date,
  editableFields,
  emptyOutputSchema,
  fileContentSchema,
  type Infer,
  idSchema,
  integer,
  itemsSchema,
  madeOf,
  number,
  object,
  storedFileFields,
  text,
  uploadFields,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** The status and the billing frequency are options from the firm's settings. */
const slaStatusSchema = text({ min: 1, max: 100 });
const billingFrequencySchema = text({ min: 1, max: 100 });

const clientAgreementFields = {
  documentName: text({ min: 1, max: 300 }),
  status: slaStatusSchema.default("Active"),
  engagementStart: date(),
  /** Absent if the engagement has no end date. */
  engagementEnd: date().optional(),
  billingFrequency: billingFrequencySchema,
  /** In rupees. */
  retainerFee: number({ min: 0, rupees: true }).optional(),
};

export const clientAgreementSchema = object({
  ...clientAgreementFields,
  id: uuid(),
  clientId: uuid(),
  fileCount: integer(),
  createdAt: text(),
  updatedAt: text(),
});
export type ClientAgreement = Infer<typeof clientAgreementSchema>;

export const createClientAgreementInputSchema = object({ ...clientAgreementFields, clientId: uuid() });
export const updateClientAgreementInputSchema = object({
  ...editableFields(clientAgreementFields),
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
    itemsSchema(clientAgreementSchema),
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
    itemsSchema(clientAgreementAttachmentSchema),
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
