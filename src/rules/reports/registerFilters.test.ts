import { expect, test } from "vitest";
import { DSC_LOCATION_FILTERS } from "./registerFilters";

test.each([
  ["Office safe", true, false],
  ["With the client", false, true],
  ["Client Office", true, true],
  ["Mr. Rao", false, true],
  ["", false, false],
  [undefined, false, false],
])("a token at %j is at the office: %s, with the client: %s", (location, atOffice, withClient) => {
  expect([DSC_LOCATION_FILTERS.office({ location }), DSC_LOCATION_FILTERS.client({ location })]).toEqual([
    atOffice,
    withClient,
  ]);
});
