import { expect, test } from "vitest";
import { initialValues } from "@/ui/records/fieldsFor";
import { type ClientForm, clientFormFields, fillFromGstin } from "./clientForm";

const verified = {
  ok: true as const,
  gstin: "24AAKCA4821M1ZK",
  stateCode: "24",
  stateName: "Gujarat",
  pan: "AAKCA4821M",
  entityHint: "Private Limited Company",
};
const answered = {
  ...verified,
  entityHint: "Domestic Companies",
  details: {
    gstin: verified.gstin,
    legalName: "Aarohan Textiles Limited",
    address: { line1: "14 Ring Road" },
    fetchedAt: "",
  },
};
const next = { ...verified, gstin: "27AAPFU0939F1ZV", stateName: "Maharashtra", entityHint: undefined };

const blank = initialValues(clientFormFields);
function after(form: ClientForm, ...reports: (typeof verified | typeof next)[]): ClientForm {
  let filled = form;
  for (const report of reports) filled = { ...filled, ...fillFromGstin(filled, report, true) };
  return filled;
}

test("a verified GSTIN fills what is empty, first by itself and then from the GST database", () => {
  const typed = { ...blank, businessName: "Aarohan", placeOfSupply: "Delhi", state: "Delhi" };
  expect(after(typed, verified)).toMatchObject({
    businessName: "Aarohan",
    legalName: "",
    placeOfSupply: "Gujarat",
    state: "Delhi",
    pan: "AAKCA4821M",
    businessEntity: "Private Limited Company",
  });
  expect(after(typed, verified, answered)).toMatchObject({
    businessName: "Aarohan",
    legalName: "Aarohan Textiles Limited",
    businessEntity: "Domestic Companies",
  });
});

test("what the user has chosen stays, also where the number alone suggests the same", () => {
  const chosen = { ...blank, businessEntity: "Private Limited Company" };
  expect(after(chosen, verified, answered).businessEntity).toBe("Private Limited Company");
  const corrected = { ...after(blank, verified, answered), legalName: "Aarohan Textiles Ltd" };
  expect(after(corrected, next).legalName).toBe("Aarohan Textiles Ltd");
});

test("another business takes nothing over from the one that was verified before", () => {
  const { legalName, addressLine1, businessEntity, state } = after(blank, verified, answered, next);
  expect({ legalName, addressLine1, businessEntity, state }).toEqual({
    legalName: "",
    addressLine1: "",
    businessEntity: "",
    state: "Maharashtra",
  });
  // The same one again, and this time without an answer.
  expect(after(blank, verified, answered, verified).legalName).toBe("Aarohan Textiles Limited");
});
