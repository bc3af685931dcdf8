import { gstFieldsFor, type VerifiedGstin } from "@/ui/modules/clients/rules/gstin";
import { fieldsFor, notSent, type ValuesOf } from "@/ui/records/fieldsFor";

export const clientFields = fieldsFor<"clients.create" | "clients.update">()({
  businessEntity: "",
  businessName: "",
  legalName: "",
  clientCode: "",
  contactName: "",
  email: null,
  mobile: "",
  referredBy: "",
  source: "",
  currency: "Rupees",
  gstin: "",
  placeOfSupply: "",
  addressLine1: "",
  addressLine2: "",
  city: "",
  state: "",
  country: "India",
  pincode: "",
  pan: "",
  registrationNo: "",
  tan: "",
});

/** The last GSTIN that was verified in a form, with what that filled in. */
interface Verification extends VerifiedGstin {
  filled: Partial<Record<FilledName, string>>;
}
type FilledName =
  | "legalName"
  | "businessName"
  | "addressLine1"
  | "addressLine2"
  | "city"
  | "pincode"
  | "state"
  | "pan"
  | "businessEntity";

export const clientFormFields = { ...clientFields, verification: notSent<Verification | null>(null) };
export type ClientForm = ValuesOf<typeof clientFormFields>;

/** What is known of a client's registration once the form is saved. A new client has no earlier one to clear. */
export const registrationIn = ({ gstin, verification }: ClientForm, storedGstin = gstin) =>
  gstFieldsFor(gstin, storedGstin, verification?.details);

/**
 * What a verified GSTIN fills in: what is empty, and what an earlier one filled and nobody touched. The place of
 * supply always follows the number; the entity of a client that exists stays.
 */
export function filledFrom(form: ClientForm, verified: VerifiedGstin, isNew: boolean): Partial<ClientForm> {
  const { gstin, stateName, pan, entityHint, details } = verified;
  const { legalName, tradeName, address } = details ?? {};
  const known: Record<FilledName, string | undefined> = {
    legalName,
    businessName: tradeName || legalName,
    addressLine1: address?.line1,
    addressLine2: address?.line2,
    city: address?.city,
    pincode: address?.pincode,
    state: stateName,
    pan,
    businessEntity: isNew ? entityHint : undefined,
  };
  const earlier = form.verification;
  const filled: Verification["filled"] = {};
  for (const name of Object.keys(known) as FilledName[]) {
    if (form[name] && form[name] !== earlier?.filled[name]) continue;
    // The same business keeps what it had while the GST database doesn't answer.
    filled[name] = known[name] || (earlier?.gstin === gstin && earlier.filled[name]) || "";
  }
  return { ...filled, placeOfSupply: stateName, verification: { ...verified, filled } };
}
