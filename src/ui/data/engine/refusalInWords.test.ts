import { expect, test } from "vitest";
import { refusalInWords } from "./refusalInWords";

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
])("a refusal of %s reads %s", (path, sentence) => {
  expect(refusalInWords({ [path]: ["No."] })).toBe(sentence);
});
