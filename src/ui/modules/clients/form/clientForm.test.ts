import { expect, test, vi } from "vitest";
import type { ClientRecord } from "@/ui/data/clients";

vi.stubGlobal("window", new EventTarget());
const { changesIn, filledFrom, formOf, missingField, newClientFrom } = await import("./clientForm");

const client = {
  businessName: "Bhandari & Mehta",
  mobile: "9822063015",
  email: "office@bhandarimehta.example",
  gstin: "27AAPFU0939F1ZV",
  country: "India",
} as ClientRecord;

test("an update holds what the user changed, emptied fields included", () => {
  const before = formOf(client);
  expect(changesIn(before, before)).toEqual({});
  expect(changesIn(before, { ...before, mobile: "", email: " ", city: " Pune " })).toEqual({
    mobile: "",
    email: null,
    city: "Pune",
  });
  // What the form shows is what is saved.
  const placeless = formOf({ ...client, country: undefined });
  expect(changesIn(placeless, placeless)).toEqual({ country: "India" });
  // Nothing of the old registration stays with the new number.
  expect(changesIn(before, { ...before, gstin: "" })).toEqual({
    gstin: "",
    gstStatus: "",
    gstType: "",
    gstRegistrationDate: "",
    gstPreference: "",
    gstVerifiedAt: null,
  });
});

test("a new client holds only what was filled in", () => {
  const form = { ...formOf(), businessName: " Asha Traders ", gstin: "27AAPFU0939F1ZV" };
  expect(newClientFrom(form)).toEqual({
    businessName: "Asha Traders",
    gstin: "27AAPFU0939F1ZV",
    currency: "Rupees",
    country: "India",
  });
  expect(missingField(form)).toBe("Business Entity");
});

test("a verified GSTIN fills gaps, sets the place of supply, and learns the entity from the GST database", () => {
  const number = {
    ok: true as const,
    gstin: "24AAKCA4821M1ZK",
    stateCode: "24",
    stateName: "Gujarat",
    pan: "AAKCA4821M",
    entityHint: "Private Limited Company",
  };
  const typed = { ...formOf(), businessName: "Aarohan", placeOfSupply: "Delhi", state: "Delhi" };
  const guessed = { ...typed, ...filledFrom(typed, number, true) };
  expect(guessed).toMatchObject({
    businessName: "Aarohan",
    legalName: "",
    placeOfSupply: "Gujarat",
    state: "Delhi",
    pan: "AAKCA4821M",
    businessEntity: "Private Limited Company",
  });
  const answered = {
    ...number,
    entityHint: "Domestic Companies",
    details: { gstin: number.gstin, legalName: "Aarohan Textiles Limited", fetchedAt: "" },
  };
  expect(filledFrom(guessed, answered, true)).toMatchObject({
    businessName: "Aarohan",
    legalName: "Aarohan Textiles Limited",
    businessEntity: "Domestic Companies",
  });
  const chosen = { ...guessed, businessEntity: "Trust" };
  expect(filledFrom(chosen, answered, true).businessEntity).toBe("Trust");
});
