import { integer, listOf, object, text } from "./fields";

/** What an import of spreadsheet rows answers: refused rows don't keep the others out. */
export const importResultSchema = object({
  created: integer(),
  failed: listOf(object({ row: integer(), error: text() })),
});
