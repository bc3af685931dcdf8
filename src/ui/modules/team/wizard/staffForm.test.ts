import { expect, test } from "vitest";
import { initialValues } from "@/ui/records/fieldsFor";
import { newStaffInput, type StaffValues, staffChanges, staffFields } from "./staffForm";

const empty = initialValues(staffFields);
const added = { ...empty, lastName: " Rao ", email: " asha@rao.example " };
const home = { ...empty.presentAddress, line1: "4, Ring Road", line2: " " };

test.each<[string, Partial<StaffValues>, object]>([
  ["only a country", {}, { sameAsPresent: false }],
  [
    "an amount that is none, for the server's reason",
    { monthlySalary: "1,000" },
    { sameAsPresent: false, monthlySalary: "1,000" },
  ],
  [
    "the present address for the permanent one",
    { presentAddress: home, permanentAddress: { ...home, line1: "Elsewhere" }, sameAsPresent: true },
    {
      presentAddress: { line1: "4, Ring Road", country: "India" },
      permanentAddress: { line1: "4, Ring Road", country: "India" },
      sameAsPresent: true,
    },
  ],
])("a new member with %s", (_what, values, profile) => {
  expect(newStaffInput({ ...added, ...values })).toEqual({
    email: "asha@rao.example",
    displayName: "Rao",
    profile,
  });
});

test("a change sends what differs, and what was emptied", () => {
  const before = {
    ...added,
    firstName: "Asha",
    mobile: "+919845011111",
    presentAddress: home,
    gender: "Female",
  };
  expect(staffChanges(before, before)).toEqual({});
  const after = {
    ...before,
    firstName: "Usha",
    mobile: "",
    gender: "",
    presentAddress: empty.presentAddress,
  };
  expect(staffChanges(before, after)).toEqual({
    displayName: "Usha Rao",
    mobile: null,
    profile: { gender: null, presentAddress: {} },
  });
});
