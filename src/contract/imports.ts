import { integer, listOf, object, text } from "./fields";

/**
 * The result of importing spreadsheet rows. `failed` has the numbers of the refused rows, starting at 1. All other rows
 * are imported.
 */
export const importResultSchema = object({
  created: integer(),
  failed: listOf(object({ row: integer(), error: text() })),
});
