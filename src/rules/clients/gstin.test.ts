import { describe, expect, test } from "vitest";
import { checkGstin, entityFromConstitution, gstFieldsToSave, gstinCheckDigit } from "./gstin";

const withCheckDigit = (first14: string) => first14 + gstinCheckDigit(first14);

test.each([
  { text: "22AAAAA0000A1Z", reason: "A GSTIN has 15 characters — this has 14." },
  { text: "  ", reason: "A GSTIN has 15 characters — this has 0." },
  {
    text: "22AAAAA0000A0Z5",
    reason: "Not a valid GSTIN pattern (2-digit state, 10-character PAN, entity no., Z, check digit).",
  },
  { text: withCheckDigit("25AAAAA0000A1Z"), reason: "25 is not a GST state code." },
  { text: "22AAAAA0000A1Z5", reason: "The check digit does not match — a character is probably mistyped." },
])("refuses $text", ({ text, reason }) => {
  expect(checkGstin(text)).toEqual({ ok: false, reason });
});

test("reads state, PAN and entity out of a GSTIN", () => {
  // A real registration, with spaces and lower-case letters.
  expect(checkGstin(" 27aapfu0939f1zv ")).toEqual({
    ok: true,
    gstin: "27AAPFU0939F1ZV",
    stateCode: "27",
    stateName: "Maharashtra",
    pan: "AAPFU0939F",
    entityHint: undefined,
  });
  expect(checkGstin(withCheckDigit("97AAKCA4821M1Z"))).toMatchObject({
    stateName: "Other Territory",
    entityHint: "Private Limited Company",
  });
});

test.each([
  ["Limited Liability Partnership", "Limited Liability Partnership (LLP)"],
  ["Partnership", "Partnership Firm"],
  ["Proprietorship", "Sole Proprietorship"],
  ["Private Limited Company", "Private Limited Company"],
  ["Public Limited Company", "Domestic Companies"],
  ["Foreign Company", "Domestic Companies"],
  ["Society", undefined],
  [undefined, undefined],
])("the constitution %s means %s", (constitution, entity) => {
  expect(entityFromConstitution(constitution)).toBe(entity);
});

describe("the GST details that are saved", () => {
  const old = "27AAPFU0939F1ZV";
  const next = withCheckDigit("24AAKCA4821M1Z");
  const details = { gstin: next, status: "Active", fetchedAt: "2027-01-01T00:00:00.000Z" };
  const nothing = {
    gstStatus: "",
    gstType: "",
    gstRegistrationDate: "",
    gstPreference: "",
    gstVerifiedAt: null,
  };
  const found = { ...nothing, gstStatus: "Active", gstVerifiedAt: details.fetchedAt };

  test.each([
    { when: "the GSTIN is unchanged", gstin: old, stored: old, expected: {} },
    { when: "there is no GSTIN", gstin: "", stored: undefined, expected: {} },
    { when: "a new GSTIN was not looked up", gstin: next, stored: old, expected: nothing },
    { when: "the GSTIN was removed", gstin: "", stored: old, details, expected: nothing },
    { when: "another GSTIN was looked up", gstin: old, stored: "", details, expected: nothing },
    { when: "the GSTIN was looked up", gstin: ` ${next} `, stored: old, details, expected: found },
    {
      when: "the same GSTIN was looked up again",
      gstin: next,
      stored: next,
      details,
      expected: { gstStatus: "Active", gstVerifiedAt: details.fetchedAt },
    },
  ])("when $when", ({ gstin, stored, details, expected }) => {
    expect(gstFieldsToSave(gstin, stored, details)).toEqual(expected);
  });
});
