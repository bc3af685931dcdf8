import { Workbook } from "@cj-tech-master/excelts";
import { expect, test } from "vitest";
import { buildStyledSheet } from "./styledSheet";

async function buildAndReadSheet(title?: string) {
  const workbook = new Workbook();
  await workbook.xlsx.load(
    await buildStyledSheet({
      sheetName: "Attendance",
      title,
      headers: ["Name", "Code", "1", "2", "3", "4", "5"],
      rows: [["Asha Deshpande-Kulkarni", "P", "P", " WK ", "-", "p", 8, "beyond"], ["x".repeat(60)]],
    }),
  );
  return workbook.worksheets[0];
}

test("attendance codes are coloured, and columns are as wide as their contents", async () => {
  const sheet = await buildAndReadSheet();
  const fonts = Array.from({ length: 8 }, (_, column) => sheet.getCell(2, column + 1).font);
  expect(fonts.map((font) => [font?.bold, font?.color?.argb])).toEqual([
    [true, undefined],
    [true, undefined],
    [true, "FF2E7D32"],
    [true, "FFE67E22"],
    [undefined, "FF9E9E9E"],
    [undefined, undefined],
    [undefined, undefined],
    [undefined, undefined],
  ]);
  expect([1, 2, 8].map((column) => sheet.getColumn(column).width)).toEqual([40, 10, 10]);
});

test("all cells have the same font", async () => {
  const sheet = await buildAndReadSheet("Attendance");
  // A cell without a font of its own has the workbook's default font.
  const faces = new Set<string>();
  sheet.eachRow((row) => row.eachCell(({ font }) => font && faces.add(`${font.name} ${font.size}`)));
  expect([...faces]).toEqual(["Calibri 14", "Calibri 11"]);
});

test.each([
  [undefined, 1],
  ["Attendance of all staff in April 2026", 2],
])(
  "with the title %j the header is row %i, which is frozen and repeated on each printed page",
  async (title, headerRow) => {
    const sheet = await buildAndReadSheet(title);
    expect(sheet.getCell(headerRow, 1)).toMatchObject({
      value: "Name",
      fill: { pattern: "solid", fgColor: { argb: "FF4472C4" } },
    });
    expect(sheet.views).toMatchObject([{ state: "frozen", xSplit: 2, ySplit: headerRow }]);
    expect(sheet.pageSetup).toMatchObject({
      ...{ orientation: "landscape", fitToPage: true, fitToWidth: 1, fitToHeight: 0 },
      ...{ printTitlesRow: `${headerRow}:${headerRow}`, printTitlesColumn: "A:B" },
    });
    expect(sheet.getColumn(2).width).toBe(10);
    expect(sheet.getCell("G1").isMerged).toBe(headerRow === 2);
  },
);
