import { expect, test } from "vitest";
import { fieldErrorMessage } from "./fieldErrorMessage";

test.each([
  ["legalName", "Legal name: No."],
  ["lineItems.2.price", "Line 3, Price: No."],
  ["lineItems.0.hsnSac", "Line 1, HSN/SAC: No."],
  ["rows.0.email", "Email: No."],
  ["assigneeIds.0", "Assignee: No."],
  ["profile.presentAddress.pincode", "Pincode: No."],
  ["ifsc", "IFSC: No."],
  ["dinStatus", "DIN status: No."],
  ["base64Data", "No."],
  ["(root)", "No."],
])("an error of %s becomes %s", (path, sentence) => {
  expect(fieldErrorMessage({ [path]: ["No."] })).toBe(sentence);
});
