import { expect, test } from "vitest";
import { KEPT } from "./registerFilters";

test.each([
  ["Office safe", true, false],
  ["With the client", false, true],
  ["Client Office", true, true],
  ["Mr. Rao", false, true],
  ["", false, false],
  [undefined, false, false],
])("a token kept at %j is at the office: %s, with the client: %s", (location, atOffice, withClient) => {
  expect([KEPT.office({ location }), KEPT.client({ location })]).toEqual([atOffice, withClient]);
});
