import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { whyUnfit } from "./release.mjs";

test.each([
  ["https://api.kavlo.example", true],
  ["http://127.0.0.1:4600", true],
  ["http://localhost:4600", true],
  [undefined, false],
  ["api.kavlo.example", false],
  ["http://api.kavlo.example", false],
  ["http://localhost.example", false],
  ["ftp://127.0.0.1", false],
])("installers may carry the address %s: %s", (address, isFit) =>
  expect(whyUnfit("KAVLO_API_URL", address) === undefined).toBe(isFit),
);

test("on a Mac an app that no certificate signs may do what a signed one may, and load its own libraries", () => {
  const entitlements = (name: string) =>
    readFileSync(`resources/entitlements.${name}.plist`, "utf8").match(/(?<=<key>).+(?=<)/g);
  const own = "com.apple.security.cs.disable-library-validation";
  expect(entitlements("mac")).not.toContain(own);
  expect(entitlements("unsigned")?.sort()).toEqual([own, ...(entitlements("mac") ?? [])].sort());
});
