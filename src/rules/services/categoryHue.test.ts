import { expect, test } from "vitest";
import { categoryHue } from "./categoryHue";

test.each([
  ["GST", "blue"],
  ["Income Tax", "pink"],
  ["PF", "purple"],
  ["Others", "green"],
])("the category %s is %s", (category, hue) => {
  expect(categoryHue(category)).toBe(hue);
});
