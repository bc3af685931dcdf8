import { expect, test } from "vitest";
import { readSheet } from "./readSheet";

const columns = [
  { heading: "Client ID", isRequired: true },
  { heading: "Joined", isDate: true },
] as const;

/** Reads a sheet whose first data row has the number 3. */
const read = (headers: string[], ...rows: (string | number)[][]) =>
  readSheet(
    {
      headers,
      rows: rows.map((cells) => Object.fromEntries(cells.map((cell, index) => [headers[index], cell]))),
      rowNumbers: rows.map((_, index) => index + 3),
    },
    columns,
    (row, rowNumber) => ({ rowNumber, row }),
  );

/** The dates that are read from a column, or the errors. */
const joined = (...dates: (string | number)[]) =>
  read(["Client ID", "Joined"], ...dates.map((date) => [1, date])).rows.map((each) =>
    "error" in each ? each.error : each.row.Joined,
  );

test("rows use Kavlo's own headings, and aren't read if a required column is missing", () => {
  expect(read(["client ids", "Remarks"], [42, "old friend"])).toEqual({
    rows: [{ rowNumber: 3, row: { "Client ID": 42 } }],
    unused: ["Remarks"],
    missing: [],
  });
  const error = "This row repeats the headings.";
  expect(read(["client ids", "Remarks"], ["client ids", "Remarks"]).rows).toEqual([{ rowNumber: 3, error }]);
  expect(read(["Our clients", "Column B"], ["Client ID", "Joined"])).toMatchObject({
    rows: [],
    missing: ["Client ID"],
  });
});

test("if two columns match, each row uses the first one with a value", () => {
  const headings = ["client ids", "Client ID", "Client ID_1"];
  const { rows, unused } = read(headings, [42, " "], [42, 43], ["", "", 44]);
  expect(rows.map((each) => "row" in each && each.row["Client ID"])).toEqual([42, 43, 44]);
  expect(unused).toEqual([]);
});

test("a number that Excel has shortened is refused, unless its column isn't imported", () => {
  const rows = [
    ["9.19845E+11", "x"],
    ["#######", "x"],
    ["12E3", "9.19845E+11"],
  ];
  const error = "Client ID: Excel has shortened this number. Format the column as text and save again.";
  expect(read(["Client ID", "Fax"], ...rows).rows).toEqual([
    { rowNumber: 3, error },
    { rowNumber: 4, error },
    { rowNumber: 5, row: { "Client ID": "12E3" } },
  ]);
});

test("reads dates with the day first, and dates stored as numbers", () => {
  const same = ["5/6/2024", "05.06.2024", "5-6/2024", "2024-06-05", 45448, 45448.9];
  for (const date of same) expect(joined(date)).toEqual(["2024-06-05"]);
  for (const date of ["31/02/2024", "2023-02-29", "5 June 2024", 0, 2958466]) {
    expect(joined(date)).toEqual([`Invalid Joined "${date}" — use yyyy-mm-dd or dd/mm/yyyy.`]);
  }
  expect(joined(" ")).toEqual([" "]);
});

test("if one date has the month first, ambiguous dates in its column are refused", () => {
  const refused = "Joined may be 2026-06-05 or 2026-05-06: other dates in this column have the month first.";
  expect(joined("06/15/2026", "05/06/2026", "25/06/2026", "06/06/2026", "2026-06-05", 46178)).toEqual([
    "2026-06-15",
    expect.stringContaining(refused),
    "2026-06-25",
    "2026-06-06",
    "2026-06-05",
    expect.stringContaining(refused),
  ]);
});
