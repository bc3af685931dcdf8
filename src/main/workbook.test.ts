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
