import type { StyledSheet } from "@/bridge/channels";

/** Excel's default font. A cell with its own colour or weight must repeat it, or it gets another font. */
const DEFAULT_FONT = { name: "Calibri", family: 2, scheme: "minor", size: 11 } as const;
const TITLE_FONT_ARGB = "FF1F2A44";
const HEADER_FILL_ARGB = "FF4472C4";
const HEADER_FONT_ARGB = "FFFFFFFF";
/** P is present, A is absent, WK is weekend. */
const STATUS_FONT_ARGB = new Map([
  ["P", "FF2E7D32"],
  ["A", "FFC62828"],
  ["WK", "FFE67E22"],
]);
/** "-" is a day without an attendance record. */
const DASH_FONT_ARGB = "FF9E9E9E";
/** Columns such as name and code are bold, and stay visible when the user scrolls sideways. */
const FROZEN_LEADING_COLUMNS = 2;

/** Wider sheets, such as one with a column for each day of a month, are printed two pages wide. */
const MAX_COLUMNS_PER_PAGE = 20;
const A4_PAPER_SIZE = 9;

/** Builds a report for reading and printing, with a title and a coloured header row. */
export async function buildStyledSheet({
  sheetName,
  title,
  headers,
  rows,
}: Omit<StyledSheet, "defaultFileName">): Promise<Uint8Array> {
  const { Workbook } = await import("@cj-tech-master/excelts");
  const workbook = new Workbook();
  const sheet = workbook.addWorksheet(sheetName);
  const isWide = headers.length > MAX_COLUMNS_PER_PAGE;

  if (title) {
    const cell = sheet.addRow([title]).getCell(1);
    if (headers.length > 1) sheet.mergeCells(1, 1, 1, headers.length);
    cell.font = { ...DEFAULT_FONT, bold: true, size: 14, color: { argb: TITLE_FONT_ARGB } };
    // A centred title would be off-screen in a wide sheet, and printed across two pages.
    cell.alignment = { horizontal: isWide ? "left" : "center" };
  }

  const header = sheet.addRow(headers);
  header.eachCell((cell) => {
    cell.font = { ...DEFAULT_FONT, bold: true, color: { argb: HEADER_FONT_ARGB } };
    cell.fill = { type: "pattern", pattern: "solid", fgColor: { argb: HEADER_FILL_ARGB } };
    cell.alignment = { horizontal: "center" };
  });

  for (const row of rows) {
    sheet.addRow(row).eachCell((cell, column) => {
      const text = String(cell.value).trim();
      const status = STATUS_FONT_ARGB.get(text);
      if (column <= FROZEN_LEADING_COLUMNS) cell.font = { ...DEFAULT_FONT, bold: true };
      else if (status) cell.font = { ...DEFAULT_FONT, bold: true, color: { argb: status } };
      else if (text === "-") cell.font = { ...DEFAULT_FONT, color: { argb: DASH_FONT_ARGB } };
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
    paperSize: A4_PAPER_SIZE,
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
