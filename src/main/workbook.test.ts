import { Workbook } from "@cj-tech-master/excelts";
import { expect, test } from "vitest";
import { buildSpreadsheet, parseSpreadsheet, uniqueHeaders } from "./workbook";

async function workbookWith(rows: Parameters<ReturnType<Workbook["addWorksheet"]>["addRow"]>[0][]) {
  const workbook = new Workbook();
  const sheet = workbook.addWorksheet("Clients");
  for (const row of rows) sheet.addRow(row);
  workbook.addWorksheet("Notes").addRow(["not read"]);
  return workbook.xlsx.writeBuffer();
}

test("a workbook's cells arrive as one sees them", async () => {
  const bytes = await workbookWith([
    [],
    ["Name", "Mobile", "Fee", "Name"],
    [{ richText: [{ text: "Mehta " }, { text: "& Co" }] }, 9820012345, { formula: "1-1", result: 0 }],
    ["", null],
    [" ", { text: "a@b.in", hyperlink: "mailto:a@b.in" }, { formula: "1>2", result: false }, "Rao", "more"],
    [new Date("1970-01-01T12:00:00Z"), { error: "#N/A" }, { formula: "A1", result: { error: "#REF!" } }],
  ]);
  expect(await parseSpreadsheet(bytes, "xlsx")).toEqual({
    headers: ["Name", "Mobile", "Fee"],
    rows: [
      { Name: "Mehta & Co", Mobile: 9820012345, Fee: 0 },
      { Name: " ", Mobile: "a@b.in", Fee: false, Name_1: "Rao", __EMPTY: "more" },
      { Name: 25569.5 },
    ],
  });
  expect(uniqueHeaders(["Name", undefined, "Name", "", 7])).toEqual([
    "Name",
    "__EMPTY",
    "Name_1",
    "__EMPTY_1",
    "7",
  ]);
});

test("a list that is formatted to the sheet's end has no more rows than were filled", async () => {
  const workbook = new Workbook();
  workbook.properties.date1904 = true;
  const sheet = workbook.addWorksheet("Clients");
  sheet.addRow(["Name & Co", "Since"]);
  sheet.addRow(["Rao", new Date("2027-01-05")]);
  for (let row = 1; row < 21_000; row++) sheet.getCell(row, 2).numFmt = "dd/mm/yyyy";
  sheet.mergeCells("A2:A4");
  sheet.getCell("B4").value = new Date("2027-01-06");
  expect((await parseSpreadsheet(await workbook.xlsx.writeBuffer(), "xlsx")).rows).toEqual([
    { "Name & Co": "Rao", Since: 46392 },
    { "Name & Co": "Rao", Since: 46393 },
  ]);
});

test.each([
  ["rows", "csv", () => "a\n".repeat(20_002)],
  ["fields", "csv", () => ",".repeat(2_000_001)],
  ["text that unfolds", "xlsx", () => workbookWith([["a".repeat(50_000_001)]])],
] as const)("too many %s are refused in words", async (_, kind, content) =>
  expect(parseSpreadsheet(Buffer.from(await content()), kind)).rejects.toThrow("too large"),
);

test.each([
  ["nothing", []],
  ["a header row alone", [["Name"]]],
])("%s has no rows", async (_, rows) =>
  expect(await parseSpreadsheet(await workbookWith(rows), "xlsx")).toEqual({ headers: [], rows: [] }),
);

test("records are written with the columns of all of them", async () => {
  const records = [
    { Name: "=1+1", PAN: "AAACM1234F" },
    { Fee: 0, PAN: null, Name: "शर्मा <\u0001>" },
  ];
  expect((await parseSpreadsheet(await buildSpreadsheet(records, "Services"), "xlsx")).rows).toEqual([
    { Name: "=1+1", PAN: "AAACM1234F" },
    { Fee: 0, Name: "शर्मा <>" },
  ]);
  expect((await parseSpreadsheet(await buildSpreadsheet([], "Services"), "xlsx")).rows).toEqual([]);
});
