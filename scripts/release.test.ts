import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { findUrlProblem } from "./release.mjs";

test.each([
  ["https://api.kavlo.example", true],
  ["http://127.0.0.1:4600", true],
  ["http://localhost:4600", true],
  [undefined, false],
  ["api.kavlo.example", false],
  ["http://api.kavlo.example", false],
  ["http://localhost.example", false],
  ["ftp://127.0.0.1", false],
])("installers can use the URL %s: %s", (url, isValid) =>
  expect(findUrlProblem("KAVLO_API_URL", url) === undefined).toBe(isValid),
);

test("on a Mac, an app without a certificate has the same entitlements as a signed one, and may load its own libraries", () => {
  const entitlements = (name: string) =>
    readFileSync(`resources/entitlements.${name}.plist`, "utf8").match(/(?<=<key>).+(?=<)/g);
  const libraryEntitlement = "com.apple.security.cs.disable-library-validation";
  expect(entitlements("mac")).not.toContain(libraryEntitlement);
  expect(entitlements("unsigned")?.sort()).toEqual(
    [libraryEntitlement, ...(entitlements("mac") ?? [])].sort(),
  );
});
