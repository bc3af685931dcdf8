import { expect, test } from "vitest";
import { initialValues } from "@/ui/records/fieldsFor";
import { type ClientForm, clientFormFields, fillFromGstin } from "./clientForm";

const locallyVerified = {
  ok: true as const,
  gstin: "24AAKCA4821M1ZK",
  stateCode: "24",
  stateName: "Gujarat",
  pan: "AAKCA4821M",
  entityHint: "Private Limited Company",
};
const verifiedWithDetails = {
  ...locallyVerified,
  entityHint: "Domestic Companies",
  details: {
    gstin: locallyVerified.gstin,
    legalName: "Aarohan Textiles Limited",
    address: { line1: "14 Ring Road" },
    fetchedAt: "",
  },
};
const otherGstin = {
  ...locallyVerified,
  gstin: "27AAPFU0939F1ZV",
  stateName: "Maharashtra",
  entityHint: undefined,
};

const emptyForm = initialValues(clientFormFields);
function fillForm(
  form: ClientForm,
  ...verifications: (typeof locallyVerified | typeof otherGstin)[]
): ClientForm {
  let filled = form;
  for (const verification of verifications)
    filled = { ...filled, ...fillFromGstin(filled, verification, true) };
  return filled;
}

test("empty fields are filled from the verified GSTIN, and then from the GST database", () => {
  const typedForm = { ...emptyForm, businessName: "Aarohan", placeOfSupply: "Delhi", state: "Delhi" };
  expect(fillForm(typedForm, locallyVerified)).toMatchObject({
    businessName: "Aarohan",
    legalName: "",
    placeOfSupply: "Gujarat",
    state: "Delhi",
    pan: "AAKCA4821M",
    businessEntity: "Private Limited Company",
  });
  expect(fillForm(typedForm, locallyVerified, verifiedWithDetails)).toMatchObject({
    businessName: "Aarohan",
    legalName: "Aarohan Textiles Limited",
    businessEntity: "Domestic Companies",
  });
});

test("values that the user has entered are kept, even if the GSTIN had suggested the same value", () => {
  const chosenForm = { ...emptyForm, businessEntity: "Private Limited Company" };
  expect(fillForm(chosenForm, locallyVerified, verifiedWithDetails).businessEntity).toBe(
    "Private Limited Company",
  );
  const correctedForm = {
    ...fillForm(emptyForm, locallyVerified, verifiedWithDetails),
    legalName: "Aarohan Textiles Ltd",
  };
  expect(fillForm(correctedForm, otherGstin).legalName).toBe("Aarohan Textiles Ltd");
});

test("values that were filled in for one GSTIN are removed when another one is verified", () => {
  const { legalName, addressLine1, businessEntity, state } = fillForm(
    emptyForm,
    locallyVerified,
    verifiedWithDetails,
    otherGstin,
  );
  expect({ legalName, addressLine1, businessEntity, state }).toEqual({
    legalName: "",
    addressLine1: "",
    businessEntity: "",
    state: "Maharashtra",
  });
  // The same GSTIN is verified again, without an answer from the GST database.
  expect(fillForm(emptyForm, locallyVerified, verifiedWithDetails, locallyVerified).legalName).toBe(
    "Aarohan Textiles Limited",
  );
});
