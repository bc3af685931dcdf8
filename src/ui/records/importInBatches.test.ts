import { expect, test } from "vitest";
import { ApiError } from "@/ui/data/api/ApiError";
import { importInBatches } from "./importInBatches";

const rows = [2, 3, 5, 6, 7].map((rowNumber) => ({ rowNumber, input: rowNumber }));
const getColumnHeading = (field: string) => ({ email: "Email" })[field];

test("refused rows are returned with the server's reasons, and all others are imported", async () => {
  const importRows = async (inputs: number[]) => {
    const index = inputs.indexOf(6);
    if (index >= 0) {
      throw new ApiError("validation_failed", "Invalid payload.", {
        [`rows.${index}.email`]: ["No valid address."],
        [`rows.${index}.pan`]: ["Too long."],
      });
    }
    const failed = inputs.includes(7) ? [{ row: inputs.indexOf(7) + 1, error: "There is one." }] : [];
    return { created: inputs.length - failed.length, failed };
  };
  expect(await importInBatches(rows, { maxRowsPerRequest: 2, importRows, getColumnHeading })).toEqual({
    created: 3,
    refused: [{ rowNumber: 7, error: "There is one." }],
    invalid: [{ rowNumber: 6, error: "Email: No valid address. pan: Too long." }],
    remaining: [],
  });
});

test("after a failure, the remaining rows can be tried again", async () => {
  const failure = new ApiError("offline", "You appear to be offline.");
  const importRows = async (inputs: number[]) => {
    if (inputs.includes(6)) throw failure;
    return { created: inputs.length, failed: [] };
  };
  expect(await importInBatches(rows, { maxRowsPerRequest: 2, importRows, getColumnHeading })).toEqual({
    created: 2,
    refused: [],
    invalid: [],
    failure,
    remaining: rows.slice(2),
  });
});
