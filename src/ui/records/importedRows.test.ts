import { expect, test } from "vitest";
import { ApiError } from "@/ui/data/ApiError";
import { importInParts } from "./importedRows";

const rows = [2, 3, 5, 6, 7].map((rowNumber) => ({ rowNumber, input: rowNumber }));
const headerOf = (field: string) => ({ email: "Email" })[field];

test("rows that the server refuses come back with its reasons, also from a later part", async () => {
  const importRows = async (inputs: number[]) => {
    const failed = inputs.includes(6) ? [{ row: inputs.indexOf(6) + 1, error: "There is one." }] : [];
    return { created: inputs.length - failed.length, failed };
  };
  expect(await importInParts(rows, { limit: 2, importRows, headerOf })).toEqual({
    created: 4,
    others: [{ rowNumber: 6, error: "There is one." }],
  });
});

test("a part that fails leaves what it holds to be tried again, without the values that are refused", async () => {
  const failure = new ApiError("validation_failed", "Invalid payload.", {
    "rows.1.email": ["No valid address."],
  });
  const importRows = async (inputs: number[]) => {
    if (inputs.includes(6)) throw failure;
    return { created: inputs.length, failed: [] };
  };
  expect(await importInParts(rows, { limit: 2, importRows, headerOf })).toEqual({
    created: 2,
    others: [rows[2], { rowNumber: 6, error: "Email: No valid address." }, rows[4]],
    failure,
  });
});
