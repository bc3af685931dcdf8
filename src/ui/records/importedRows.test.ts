import { expect, test } from "vitest";
import { withRefusals } from "./importedRows";

test("refused values take their rows out of the import and leave the others", () => {
  const rows = [2, 3].map((rowNumber) => ({ rowNumber, input: {} }));
  const headerOf = (field: string) => ({ email: "Email" })[field];
  expect(withRefusals(rows, { "rows.1.email": ["No valid address."] }, headerOf)).toEqual([
    rows[0],
    { rowNumber: 3, error: "Email: No valid address." },
  ]);
});
