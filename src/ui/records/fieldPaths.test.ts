import { expect, test } from "vitest";
import { replaceValueAt, valueAt } from "./fieldPaths";

test("reads and replaces a value in a list or a nested record by its path", () => {
  const values = { lineItems: [{ price: 1 }, { price: 2, quantity: 3 }], presentAddress: null };
  expect(valueAt(values, "lineItems.1.price")).toBe(2);
  expect(valueAt(values, "presentAddress.city")).toBe(undefined);
  expect(replaceValueAt(values, "lineItems.1.price", 5)).toEqual({
    ...values,
    lineItems: [{ price: 1 }, { price: 5, quantity: 3 }],
  });
  expect(replaceValueAt(values, "presentAddress.city", "Pune")).toMatchObject({
    presentAddress: { city: "Pune" },
  });
});
