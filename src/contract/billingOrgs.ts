import { billingOrgStatuses } from "./constants/billingOrgs";
import { FILE_LIMITS } from "./constants/files";
import {
  base64,
  boolean,
  editableFields,
  email,
  emptyOutputSchema,
  fileContentSchema,
  gstin,
  type Infer,
  idSchema,
  itemsSchema,
  madeOf,
  object,
  oneOf,
  text,
  uploadFields,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const billingOrgStatusSchema = oneOf(billingOrgStatuses);

const billingOrgFields = {
  legalName: text({ min: 1, max: 200 }),
  tradeName: text({ max: 200 }).optional(),
  businessEmail: email(200).optional(),
  mobile: text({ max: 20 }).optional(),
  currency: text({ max: 20 }).default("Rupees"),
  /** The legal form, such as "Trust". The options are in the firm's settings. */
  businessEntity: text({ max: 100 }).optional(),
  businessType: text({ max: 100 }).optional(),
  gstin: gstin().optional(),
  pan: text({ max: 20 }).optional(),
  addressLine1: text({ max: 200 }).optional(),
  addressLine2: text({ max: 200 }).optional(),
  city: text({ max: 100 }).optional(),
  /** The state's name. `stateCode` is its GST code. */
  state: text({ max: 100 }).optional(),
  stateCode: text({ max: 10 }).optional(),
  country: text({ max: 100 }).default("India"),
  pincode: text({ max: 20 }).optional(),
  /** The document numbers of this organisation start with this prefix. */
  invoicePrefix: text({ max: 20 }).optional(),
};

/** A business in whose name the firm issues invoices and receipts. */
export const billingOrgSchema = object({
  ...billingOrgFields,
  id: uuid(),
  isPrimary: boolean(),
  status: billingOrgStatusSchema,
  logoOriginalName: text().optional(),
  logoMimeType: text().optional(),
  hasLogo: boolean(),
  createdAt: text(),
  updatedAt: text(),
});
export type BillingOrg = Infer<typeof billingOrgSchema>;

export const createBillingOrgInputSchema = object(billingOrgFields);
export const updateBillingOrgInputSchema = object({
  ...editableFields(billingOrgFields),
  id: uuid(),
  madeOf: madeOf(),
  status: billingOrgStatusSchema.optional(),
});
export const uploadBillingOrgLogoInputSchema = object({
  ...uploadFields,
  id: uuid(),
  base64Data: base64(FILE_LIMITS.logo),
});

export const billingOrgOperations = {
  "billingOrgs.list": get("/v1/billing-organizations", emptyOutputSchema, itemsSchema(billingOrgSchema)),
  "billingOrgs.get": get("/v1/billing-organizations/detail", idSchema, billingOrgSchema),
  "billingOrgs.create": post("/v1/billing-organizations", createBillingOrgInputSchema, billingOrgSchema),
  "billingOrgs.update": post(
    "/v1/billing-organizations/update",
    updateBillingOrgInputSchema,
    billingOrgSchema,
  ),
  "billingOrgs.setPrimary": post("/v1/billing-organizations/set-primary", idSchema, billingOrgSchema),
  "billingOrgs.delete": post("/v1/billing-organizations/delete", idSchema, idSchema),
  "billingOrgs.uploadLogo": post(
    "/v1/billing-organizations/logo",
    uploadBillingOrgLogoInputSchema,
    billingOrgSchema,
  ),
  "billingOrgs.getLogo": get("/v1/billing-organizations/logo", idSchema, fileContentSchema),
};
