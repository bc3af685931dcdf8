import { expect, test } from "vitest";
import { initialValues } from "@/ui/records/fieldsFor";
import { newStaffInput, type StaffValues, staffChanges, staffFields } from "./staffForm";

const empty = initialValues(staffFields);
const added = { ...empty, lastName: " Rao ", email: " asha@rao.example " };
const home = { ...empty.presentAddress, line1: "4, Ring Road", line2: " " };

test.each<[string, Partial<StaffValues>, object]>([
  ["an address with only a country isn't sent", {}, { sameAsPresent: false }],
  [
    "an invalid salary is sent, so that the server explains the error",
    { monthlySalary: "1,000" },
    { sameAsPresent: false, monthlySalary: "1,000" },
  ],
  [
    "the present address is also sent as the permanent one if both are the same",
    { presentAddress: home, permanentAddress: { ...home, line1: "Elsewhere" }, sameAsPresent: true },
    {
      presentAddress: { line1: "4, Ring Road", country: "India" },
      permanentAddress: { line1: "4, Ring Road", country: "India" },
      sameAsPresent: true,
    },
  ],
])("for a new staff member, %s", (_rule, values, profile) => {
  expect(newStaffInput({ ...added, ...values })).toEqual({
    email: "asha@rao.example",
    displayName: "Rao",
    profile,
  });
});

test("an update contains only the changed fields, and clears those that the user has emptied", () => {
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
