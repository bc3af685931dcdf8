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
