import { expect, test } from "vitest";
import { valueAt, withValueAt } from "./fieldNames";

test("a value within a list or a record is read and replaced by its name, and the others stay", () => {
  const values = { lineItems: [{ price: 1 }, { price: 2, quantity: 3 }], presentAddress: null };
  expect(valueAt(values, "lineItems.1.price")).toBe(2);
  expect(valueAt(values, "presentAddress.city")).toBe(undefined);
  expect(withValueAt(values, "lineItems.1.price", 5)).toEqual({
    ...values,
    lineItems: [{ price: 1 }, { price: 5, quantity: 3 }],
  });
  expect(withValueAt(values, "presentAddress.city", "Pune")).toMatchObject({
    presentAddress: { city: "Pune" },
  });
});
