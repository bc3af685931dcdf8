import { expect, test } from "vitest";
import { freeDisplayId } from "./freeDisplayId";

test("a certificate gets a number that no other has", () => {
  const all = Array.from({ length: 9000 }, (_, index) => `DSC-${1000 + index}`);
  expect(freeDisplayId([], 0)).toBe("DSC-1000");
  expect(freeDisplayId([], 0.99999)).toBe("DSC-9999");
  expect(freeDisplayId(["dsc-1000 ", "Token 7"], 0)).toBe("DSC-1001");
  expect(
    freeDisplayId(
      all.filter((id) => id !== "DSC-4711"),
      0.5,
    ),
  ).toBe("DSC-4711");
  expect(freeDisplayId(all, 0)).toBe("DSC-10000");
});
