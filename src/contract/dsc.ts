import { dscClasses, dscStatuses, dscTypes } from "./constants/dsc";
import {
  boolean,
  editableFields,
  email,
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  madeOf,
  mobile,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const dscTypeSchema = oneOf(dscTypes);

/** Dates are "YYYY-MM-DD", but only their length is checked. */
const dscFields = {
  clientId: uuid(),
  dscType: dscTypeSchema,
  /** The certificate's number, as users see it. */
  displayId: text({ min: 1, max: 100 }),
  /** The name of the contact or, for an "Organisational DSC", of the client. */
  holderName: text({ min: 1, max: 200 }),
  holderContactId: uuid().optional(),
  mobile: mobile({ max: 20 }).optional(),
  email: email(320).optional(),
  issuedDate: text({ max: 10 }).optional(),
  expiryDate: text({ max: 10 }),
  binNumber: text({ max: 100 }).optional(),
  vendor: text({ max: 100 }).optional(),
  dscClass: oneOf(dscClasses),
  /** Where the USB token with the certificate is stored. */
  location: text({ max: 200 }).optional(),
  password: text({ max: 500 }).optional(),
};

/** A digital signature certificate that the firm keeps for a client. */
export const dscSchema = object({
  id: uuid(),
  clientId: uuid(),
  clientName: text(),
  clientCode: text(),
  dscType: dscTypeSchema,
  displayId: text(),
  holderName: text(),
  holderContactId: uuid().optional(),
  mobile: text().optional(),
  email: text().optional(),
  issuedDate: text().optional(),
  expiryDate: text(),
  binNumber: text().optional(),
  vendor: text().optional(),
  dscClass: oneOf(dscClasses),
  location: text().optional(),
  status: oneOf(dscStatuses),
  hasPassword: boolean(),
  createdAt: text(),
  updatedAt: text(),
});
export type Dsc = Infer<typeof dscSchema>;

export const listDscsQuerySchema = object({
  clientId: uuid().optional(),
  dscType: dscTypeSchema.optional(),
  search: text({ max: 200 }).optional(),
});
export const listDscsOutputSchema = itemsSchema(dscSchema);
export const createDscInputSchema = object(dscFields);
export const updateDscInputSchema = object({
  ...editableFields(dscFields),
  id: uuid(),
  madeOf: madeOf(),
  // In this update, null clears texts as well.
  mobile: dscFields.mobile.nullable(),
  issuedDate: dscFields.issuedDate.nullable(),
  binNumber: dscFields.binNumber.nullable(),
  vendor: dscFields.vendor.nullable(),
  location: dscFields.location.nullable(),
  password: dscFields.password.nullable(),
});
export const revealDscPasswordOutputSchema = object({ password: text().nullable() });

export const dscOperations = {
  "dsc.list": get("/v1/dsc", listDscsQuerySchema, listDscsOutputSchema),
  "dsc.create": post("/v1/dsc", createDscInputSchema, dscSchema),
  "dsc.update": post("/v1/dsc/update", updateDscInputSchema, dscSchema),
  "dsc.delete": post("/v1/dsc/delete", idSchema, emptyOutputSchema),
  "dsc.revealPassword": post("/v1/dsc/reveal-password", idSchema, revealDscPasswordOutputSchema),
};
