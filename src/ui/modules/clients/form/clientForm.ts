import { gstFieldsToSave, type VerifiedGstin } from "@/rules/clients/gstin";
import { fieldsFor, localField, type ValuesOf } from "@/ui/records/fieldsFor";

/** Where a business is billed, be it a client or a lead. */
export const billingFields = fieldsFor<
  "clients.create" | "clients.update" | "leads.create" | "leads.update"
>()({
  currency: "Rupees",
  gstin: "",
  placeOfSupply: "",
  addressLine1: "",
  addressLine2: "",
  city: "",
  state: "",
  country: "India",
  pincode: "",
});

/** What makes a client, however it comes to the firm. */
export const commonClientFields = {
  ...billingFields,
  ...fieldsFor<"clients.create" | "clients.update">()({
    businessEntity: "",
    businessName: "",
    legalName: "",
    clientCode: "",
    referredBy: "",
    source: "",
    pan: "",
    registrationNo: "",
  }),
};

export const clientFields = {
  ...commonClientFields,
  ...fieldsFor<"clients.create" | "clients.update">()({ contactName: "", email: null, mobile: "", tan: "" }),
};

/** In the order of the form. */
export const REQUIRED_FIELD_LABELS = {
  businessEntity: "Business Entity",
  businessName: "Business Name",
  legalName: "Legal Name",
  currency: "Currency",
  placeOfSupply: "Place of Supply",
  country: "Country",
};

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

/** A form with a GSTIN remembers it. */
export const gstinVerificationField = { verification: localField<Verification | null>(null) };
export const clientFormFields = { ...clientFields, ...gstinVerificationField };
export type ClientForm = ValuesOf<typeof clientFormFields>;

/** What is known of a client's registration once the form is saved. A new client has no earlier one to clear. */
export const gstFieldsFromForm = (
  { gstin, verification }: Pick<ClientForm, "gstin" | "verification">,
  storedGstin = gstin,
) => ({
  // Never without the number that it is of: a colleague may have stored another.
  ...(verification?.gstin === gstin && { gstin }),
  ...gstFieldsToSave(gstin, storedGstin, verification?.details),
});

type Fillable = Partial<Record<FilledName, string>> & Pick<ClientForm, "placeOfSupply" | "verification">;

/**
 * What a verified GSTIN fills in of the fields that the form has: what is empty, and what an earlier one filled and
 * nobody touched. The place of supply always follows the number; the entity of a client that exists stays.
 */
export function fillFromGstin<Form extends Fillable>(
  form: Form,
  verified: VerifiedGstin,
  isNew: boolean,
): Partial<Form> {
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
    if (form[name] === undefined) continue;
    if (form[name] && form[name] !== earlier?.filled[name]) continue;
    // The same business keeps what it had while the GST database doesn't answer.
    filled[name] = known[name] || (earlier?.gstin === gstin && earlier.filled[name]) || "";
  }
  const changes: Partial<Fillable> = {
    ...filled,
    placeOfSupply: stateName,
    verification: { ...verified, filled },
  };
  return changes as Partial<Form>;
}
