import { licenseStatuses } from "./constants/licenses";
import {
  editableFields,
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  madeOf,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** Dates are "YYYY-MM-DD", but only their length is checked. */
const licenseFields = {
  clientId: uuid(),
  licenseName: text({ min: 1, max: 200 }),
  registrationNo: text({ max: 100 }).optional(),
  issuedDate: text({ max: 10 }).optional(),
  expiryDate: text({ max: 10 }),
  url: text({ max: 500 }).optional(),
};

export const licenseSchema = object({
  id: uuid(),
  clientId: uuid(),
  clientName: text(),
  clientCode: text(),
  licenseName: text(),
  registrationNo: text().optional(),
  issuedDate: text().optional(),
  expiryDate: text(),
  url: text().optional(),
  status: oneOf(licenseStatuses),
  createdAt: text(),
  updatedAt: text(),
});
export type License = Infer<typeof licenseSchema>;

export const listLicensesQuerySchema = object({
  clientId: uuid().optional(),
  search: text({ max: 200 }).optional(),
});
export const createLicenseInputSchema = object(licenseFields);
export const updateLicenseInputSchema = object({
  ...editableFields(licenseFields),
  id: uuid(),
  madeOf: madeOf(),
  // In this update, null clears texts as well.
  registrationNo: licenseFields.registrationNo.nullable(),
  issuedDate: licenseFields.issuedDate.nullable(),
  url: licenseFields.url.nullable(),
});

export const licenseOperations = {
  "licenses.list": get("/v1/licenses", listLicensesQuerySchema, itemsSchema(licenseSchema)),
  "licenses.create": post("/v1/licenses", createLicenseInputSchema, licenseSchema),
  "licenses.update": post("/v1/licenses/update", updateLicenseInputSchema, licenseSchema),
  "licenses.delete": post("/v1/licenses/delete", idSchema, emptyOutputSchema),
};
