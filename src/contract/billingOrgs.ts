import { billingOrgStatuses } from "./choices/billingOrgs";
import { FILE_LIMITS } from "./choices/files";
import {
  base64,
  boolean,
  editable,
  email,
  emptyOutputSchema,
  fileContentSchema,
  gstin,
  idSchema,
  itemsOf,
  madeOf,
  object,
  oneOf,
  type Read,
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
  /** The form of business, from the firm's own list. */
  businessEntity: text({ max: 100 }).optional(),
  businessType: text({ max: 100 }).optional(),
  gstin: gstin().optional(),
  pan: text({ max: 20 }).optional(),
  addressLine1: text({ max: 200 }).optional(),
  addressLine2: text({ max: 200 }).optional(),
  city: text({ max: 100 }).optional(),
  /** A state's name; `stateCode` is its GST code. */
  state: text({ max: 100 }).optional(),
  stateCode: text({ max: 10 }).optional(),
  country: text({ max: 100 }).default("India"),
  pincode: text({ max: 20 }).optional(),
  /** Begins the numbers of this organisation's documents. */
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
export type BillingOrg = Read<typeof billingOrgSchema>;

export const createBillingOrgInputSchema = object(billingOrgFields);
export const updateBillingOrgInputSchema = object({
  ...editable(billingOrgFields),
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
  "billingOrgs.list": get("/v1/billing-organizations", emptyOutputSchema, itemsOf(billingOrgSchema)),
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
