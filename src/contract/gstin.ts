import { type Infer, object, text, upperCaseText } from "./fields";
import { get } from "./operation";

// State code, PAN of the business, entity number, "Z", check character.
const GSTIN_PATTERN = /^\d{2}[A-Z]{5}\d{4}[A-Z][1-9A-Z]Z[0-9A-Z]$/;

export const lookupGstinQuerySchema = object({ gstin: upperCaseText(GSTIN_PATTERN, "Not a valid GSTIN.") });

export const gstinDetailsSchema = object({
  gstin: text(),
  legalName: text().optional(),
  tradeName: text().optional(),
  status: text().optional(),
  registrationDate: text().optional(),
  /** The legal form of the business. */
  constitution: text().optional(),
  einvoiceStatus: text().optional(),
  /** How often the business files its returns: "Monthly" or "Quarterly". */
  preference: text().optional(),
  address: object({
    line1: text().optional(),
    line2: text().optional(),
    city: text().optional(),
    state: text().optional(),
    pincode: text().optional(),
  }).optional(),
  /** When the GST database returned this data. The server caches it for a while. */
  fetchedAt: text(),
});
export type GstinDetails = Infer<typeof gstinDetailsSchema>;

export const gstinOperations = {
  "gstin.lookup": get("/v1/gstin/lookup", lookupGstinQuerySchema, gstinDetailsSchema),
};
