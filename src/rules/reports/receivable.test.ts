import { expect, test } from "vitest";
import { daysOverdue } from "./receivable";

test.each([
  ["2027-01-05", 0],
  ["2027-01-04", 1],
  ["2027-02-01", 0],
  ["soon", 0],
])("an invoice due on %s is %i days overdue", (dueDate, days) =>
  expect(daysOverdue(dueDate, "2027-01-05")).toBe(days),
);
