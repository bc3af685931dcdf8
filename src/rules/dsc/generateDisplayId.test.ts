import { expect, test } from "vitest";
import { generateDisplayId } from "./generateDisplayId";

test("a certificate gets an unused id", () => {
  const all = Array.from({ length: 9000 }, (_, index) => `DSC-${1000 + index}`);
  expect(generateDisplayId([], 0)).toBe("DSC-1000");
  expect(generateDisplayId([], 0.99999)).toBe("DSC-9999");
  expect(generateDisplayId(["dsc-1000 ", "Token 7"], 0)).toBe("DSC-1001");
  expect(
    generateDisplayId(
      all.filter((id) => id !== "DSC-4711"),
      0.5,
    ),
  ).toBe("DSC-4711");
  expect(generateDisplayId(all, 0)).toBe("DSC-10000");
});
