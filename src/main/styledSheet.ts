import type { StyledSheet } from "@/bridge/channels";

/** That of cells without a font of their own. Whoever gives one and leaves this out gets another face. */
const FACE = { name: "Calibri", family: 2, scheme: "minor", size: 11 } as const;
const TITLE_FONT_ARGB = "FF1F2A44";
const HEADER_FILL_ARGB = "FF4472C4";
const HEADER_FONT_ARGB = "FFFFFFFF";
/** Present, absent and weekend in an attendance sheet. */
const STATUS_FONT_ARGB = new Map([
  ["P", "FF2E7D32"],
  ["A", "FFC62828"],
  ["WK", "FFE67E22"],
]);
/** A day without a record. */
const DASH_FONT_ARGB = "FF9E9E9E";
/** Who a row is about: bold, and in sight while one scrolls through the days. */
const FROZEN_LEADING_COLUMNS = 2;

/** More columns, such as a month's days, take two pages side by side. */
const COLUMNS_ON_A_PAGE = 20;
const A4 = 9;

/** A sheet to be read and printed: a title, a coloured header row, columns as wide as their contents. */
export async function buildStyledSheet({
  sheetName,
  title,
  headers,
  rows,
}: Omit<StyledSheet, "defaultFileName">): Promise<Uint8Array> {
  const { Workbook } = await import("@cj-tech-master/excelts");
  const workbook = new Workbook();
  const sheet = workbook.addWorksheet(sheetName);
  const isWide = headers.length > COLUMNS_ON_A_PAGE;

  if (title) {
    const cell = sheet.addRow([title]).getCell(1);
    if (headers.length > 1) sheet.mergeCells(1, 1, 1, headers.length);
    cell.font = { ...FACE, bold: true, size: 14, color: { argb: TITLE_FONT_ARGB } };
    // In the middle of a wide sheet it would be out of sight, and torn between two pages.
    cell.alignment = { horizontal: isWide ? "left" : "center" };
  }

  const header = sheet.addRow(headers);
  header.eachCell((cell) => {
    cell.font = { ...FACE, bold: true, color: { argb: HEADER_FONT_ARGB } };
    cell.fill = { type: "pattern", pattern: "solid", fgColor: { argb: HEADER_FILL_ARGB } };
    cell.alignment = { horizontal: "center" };
  });

  for (const row of rows) {
    sheet.addRow(row).eachCell((cell, column) => {
      const text = String(cell.value).trim();
      const status = STATUS_FONT_ARGB.get(text);
      if (column <= FROZEN_LEADING_COLUMNS) cell.font = { ...FACE, bold: true };
      else if (status) cell.font = { ...FACE, bold: true, color: { argb: status } };
      else if (text === "-") cell.font = { ...FACE, color: { argb: DASH_FONT_ARGB } };
    });
  }

  for (let column = 1; column <= sheet.columnCount; column++) {
    let longest = 8;
    if (column <= headers.length) {
      for (const row of [headers, ...rows]) {
        longest = Math.max(longest, String(row[column - 1] ?? "").length);
      }
    }
    sheet.getColumn(column).width = Math.min(longest + 2, 40);
  }
  sheet.views = [{ state: "frozen", xSplit: FROZEN_LEADING_COLUMNS, ySplit: header.number }];
  Object.assign(sheet.pageSetup, {
    paperSize: A4,
    orientation: "landscape",
    fitToPage: true,
    fitToWidth: isWide ? 2 : 1,
    fitToHeight: 0,
    margins: { left: 0.4, right: 0.4, top: 0.4, bottom: 0.4, header: 0.2, footer: 0.2 },
    printTitlesRow: `${header.number}:${header.number}`,
    printTitlesColumn: "A:B",
  });
  return workbook.xlsx.writeBuffer();
}
