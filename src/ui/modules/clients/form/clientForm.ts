import { gstFieldsToSave, type VerifiedGstin } from "@/rules/clients/gstin";
import { fieldsFor, localField, type ValuesOf } from "@/ui/records/fieldsFor";

/** The fields for invoices, which clients and leads have in common. */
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

/** The fields that the client form shares with the form that converts a lead to a client. */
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

export const clientInputFields = {
  ...commonClientFields,
  ...fieldsFor<"clients.create" | "clients.update">()({ contactName: "", email: null, mobile: "", tan: "" }),
};

/** In the order of the form, because the error message names the first missing field. */
export const REQUIRED_FIELD_LABELS = {
  businessEntity: "Business Entity",
  businessName: "Business Name",
  legalName: "Legal Name",
  currency: "Currency",
  placeOfSupply: "Place of Supply",
  country: "Country",
};

/** The last GSTIN that the user has verified in a form. */
interface Verification extends VerifiedGstin {
  /**
   * The values that `fillFromGstin` has filled in. If the user then verifies another GSTIN, the new values replace these,
   * but not values that the user has typed.
   */
  filled: Partial<Record<FilledFieldName, string>>;
}
type FilledFieldName =
  | "legalName"
  | "businessName"
  | "addressLine1"
  | "addressLine2"
  | "city"
  | "pincode"
  | "state"
  | "pan"
  | "businessEntity";

/** Forms need this field for `fillFromGstin`. */
export const gstinVerificationField = { verification: localField<Verification | null>(null) };
export const clientFormFields = { ...clientInputFields, ...gstinVerificationField };
export type ClientForm = ValuesOf<typeof clientFormFields>;

/**
 * Returns the GST details to save with the form's GSTIN. If this differs from `storedGstin`, the stored details of the old
 * GSTIN are cleared. For a new client, `storedGstin` is omitted.
 */
export const gstFieldsFromForm = (
  { gstin, verification }: Pick<ClientForm, "gstin" | "verification">,
  storedGstin = gstin,
) => ({
  // The GSTIN is sent with its details even if it is unchanged, because another user may have stored a different one.
  ...(verification?.gstin === gstin && { gstin }),
  ...gstFieldsToSave(gstin, storedGstin, verification?.details),
});

type FormWithGstin = Partial<Record<FilledFieldName, string>> &
  Pick<ClientForm, "placeOfSupply" | "verification">;

/**
 * Returns the values to set in a form after a GSTIN was verified. They fill empty fields, and replace values from an
 * earlier GSTIN that the user hasn't edited. The place of supply is always replaced. The business entity is only filled
 * in if the record is new.
 */
export function fillFromGstin<Form extends FormWithGstin>(
  form: Form,
  verified: VerifiedGstin,
  isNew: boolean,
): Partial<Form> {
  const { gstin, stateName, pan, entityHint, details } = verified;
  const { legalName, tradeName, address } = details ?? {};
  const availableValues: Record<FilledFieldName, string | undefined> = {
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
  const previous = form.verification;
  const filled: Verification["filled"] = {};
  for (const name of Object.keys(availableValues) as FilledFieldName[]) {
    if (form[name] === undefined) continue;
    if (form[name] && form[name] !== previous?.filled[name]) continue;
    // If the same GSTIN is verified again and the GST database doesn't answer, the earlier values are kept.
    filled[name] = availableValues[name] || (previous?.gstin === gstin && previous.filled[name]) || "";
  }
  const changes: Partial<FormWithGstin> = {
    ...filled,
    placeOfSupply: stateName,
    verification: { ...verified, filled },
  };
  return changes as Partial<Form>;
}
