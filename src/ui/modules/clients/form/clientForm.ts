import type { PageInput } from "@/contract/registry";
import type { ClientRecord } from "@/ui/data/clients";
import { gstFieldsFor, type VerifiedGstin } from "@/ui/modules/clients/rules/gstin";
import { differences } from "@/ui/records/useRecordForm";

/** The form as a client fills it, or as it begins for a new one. */
export const formOf = (client?: ClientRecord) => ({
  businessEntity: client?.businessEntity ?? "",
  businessName: client?.businessName ?? "",
  legalName: client?.legalName ?? "",
  clientCode: client?.clientCode ?? "",
  contactName: client?.contactName ?? "",
  email: client?.email ?? "",
  mobile: client?.mobile ?? "",
  referredBy: client?.referredBy ?? "",
  source: client?.source ?? "",
  currency: client?.currency ?? "Rupees",
  gstin: client?.gstin ?? "",
  placeOfSupply: client?.placeOfSupply ?? "",
  addressLine1: client?.addressLine1 ?? "",
  addressLine2: client?.addressLine2 ?? "",
  city: client?.city ?? "",
  state: client?.state ?? "",
  country: client?.country || "India",
  pincode: client?.pincode ?? "",
  pan: client?.pan ?? "",
  registrationNo: client?.registrationNo ?? "",
  tan: client?.tan ?? "",
  /** A client without a country is taken for an Indian one, and saving the form says so. */
  storedCountry: client?.country ?? "",
  /** The last GSTIN that was verified here. */
  verified: undefined as VerifiedGstin | undefined,
});
export type ClientForm = ReturnType<typeof formOf>;

const REQUIRED = {
  businessEntity: "Business Entity",
  businessName: "Business Name",
  legalName: "Legal Name",
  currency: "Currency",
  placeOfSupply: "Place of Supply",
  country: "Country",
};

/** The label of the first field that can't stay empty and is. */
export const missingField = (form: ClientForm): string | undefined =>
  Object.entries(REQUIRED).find(([name]) => !form[name as keyof typeof REQUIRED].trim())?.[1];

function fieldsOf({ verified, storedCountry: _, ...texts }: ClientForm, storedGstin: string) {
  const trimmed = Object.fromEntries(
    Object.entries(texts).map(([name, text]) => [name, text.trim()]),
  ) as typeof texts;
  return {
    ...trimmed,
    email: trimmed.email || null,
    ...gstFieldsFor(trimmed.gstin, storedGstin, verified?.details),
  };
}

export const newClientFrom = (form: ClientForm) =>
  Object.fromEntries(
    Object.entries(fieldsOf(form, "")).filter(([, value]) => value),
  ) as PageInput<"clients.create">;

/** What the user changed in a client, emptied fields included. */
export const changesIn = (before: ClientForm, form: ClientForm) =>
  differences(
    { ...fieldsOf(before, before.gstin), country: before.storedCountry },
    fieldsOf(form, before.gstin),
  );

/**
 * What a verified GSTIN fills in. It keeps what is there, but for two things: the number settles the place of
 * supply, and the GST database knows the entity better than the number alone, which came first.
 */
export function filledFrom(form: ClientForm, verified: VerifiedGstin, isNew: boolean): Partial<ClientForm> {
  const { stateName, pan, entityHint, details } = verified;
  const { legalName = "", tradeName, address } = details ?? {};
  const isEntityOpen = !form.businessEntity || (details && form.businessEntity === form.verified?.entityHint);
  return {
    verified,
    placeOfSupply: stateName,
    legalName: form.legalName || legalName,
    businessName: form.businessName || tradeName || legalName,
    addressLine1: form.addressLine1 || address?.line1 || "",
    addressLine2: form.addressLine2 || address?.line2 || "",
    city: form.city || address?.city || "",
    pincode: form.pincode || address?.pincode || "",
    state: form.state || stateName,
    pan: form.pan || pan,
    businessEntity: (isNew && isEntityOpen && entityHint) || form.businessEntity,
  };
}
