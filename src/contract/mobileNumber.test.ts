import { expect, test } from "vitest";
import { normalizeMobileNumber } from "./mobileNumber";

test.each([
  [
    "+919876543210",
    ["98765 43210", "098765 43210", "+91 98765 43210", "91 98765-43210", "0091 (98765) 43210"],
  ],
  // The sign-in screen adds the selected country code in front of the typed number.
  [
    "+919876543210",
    ["+9198765 43210", "+91098765 43210", "+91+91 98765 43210", "+91919876543210", "+1+919876543210"],
  ],
  ["+919198765432", ["91987 65432", "+91 91987 65432"]],
  ["+447700900123", ["+44 7700 900123", "+4407700 900123", "+44 (0)7700 900123", "+91+44 7700 900123"]],
  ["+6598765432", ["+65 9876 5432"]],
  [
    undefined,
    ["", "98765 4321", "+91 98765 4321", "2345 6789", "022 2345 6789", "98200 12345 or 98200 12346"],
  ],
  [undefined, ["98200 12345 98200 12346", "+", "+91"]],
])("normalizes typed numbers to %s", (number, typed) => {
  for (const text of typed) expect([text, normalizeMobileNumber(text)]).toEqual([text, number]);
});
