import { expect, test } from "vitest";
import { expiryStatus } from "./expiryStatus";

test.each([
  ["2027-02-14", "Expired"],
  ["2027-02-15", "Expiring soon"],
  ["2027-03-17", "Expiring soon"],
  ["2027-03-18", "Active"],
])("on 15 February 2027, the status for the expiry date %s is %s", (expiryDate, status) => {
  expect(expiryStatus(expiryDate, "2027-02-15")).toBe(status);
});
