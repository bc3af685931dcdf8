import { capitals, object, type Read, text } from "./fields";
import { get } from "./operation";

// State code, the holder's PAN, entity number, "Z", check character.
const GSTIN = /^\d{2}[A-Z]{5}\d{4}[A-Z][1-9A-Z]Z[0-9A-Z]$/;

export const lookupGstinQuerySchema = object({ gstin: capitals(GSTIN, "Not a valid GSTIN.") });

export const gstinDetailsSchema = object({
  gstin: text(),
  legalName: text().optional(),
  tradeName: text().optional(),
  status: text().optional(),
  registrationDate: text().optional(),
  /** The constitution of the business. */
  constitution: text().optional(),
  einvoiceStatus: text().optional(),
  /** "Monthly" or "Quarterly": how often returns are filed. */
  preference: text().optional(),
  address: object({
    line1: text().optional(),
    line2: text().optional(),
    city: text().optional(),
    state: text().optional(),
    pincode: text().optional(),
  }).optional(),
  /** When the GST database gave this answer. The server keeps answers for a while. */
  fetchedAt: text(),
});
export type GstinDetails = Read<typeof gstinDetailsSchema>;

export const gstinOperations = {
  "gstin.lookup": get("/v1/gstin/lookup", lookupGstinQuerySchema, gstinDetailsSchema),
};
