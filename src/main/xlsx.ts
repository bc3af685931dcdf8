import type { CellValue } from "@/bridge/channels";
import { type Cells, MAX_CELLS, MAX_ROWS, TooLarge } from "./sheet";
import { attribute, decode, type Element, elements, textOf } from "./xml";
import { readZip, unzipText, type ZippedFile } from "./zip";

/** No list has so much text, and no memory is too small for it. */
const MAX_LENGTH = 50_000_000;

const DAY_MS = 86_400_000;
/** From 30 December 1899, where spreadsheets begin to count, to 1 January 1970. */
const EXCEL_EPOCH_OFFSET_DAYS = 25_569;
/** Excel for Mac long began to count in 1904. */
const DAYS_UNTIL_1904 = 1462;

/**
 * The rows of a workbook's first sheet that hold a value. Many a list is formatted down to the last of a million rows,
 * and whoever keeps each cell with its format fills the memory: here only values cost anything.
 */
export async function readXlsx(file: Buffer): Promise<Cells[]> {
  try {
    return await readFirstSheet(readZip(file));
  } catch (cause) {
    if (cause instanceof TooLarge) throw cause;
    throw new Error("This is no Excel workbook. Save it as .xlsx or .csv and try again.", { cause });
  }
}

async function readFirstSheet(parts: Map<string, ZippedFile>): Promise<Cells[]> {
  const read = (name: string) => wholeText(parts.get(`xl/${name}`));
  const book = await read("workbook.xml");
  const sheet = parts.get(`xl/${firstSheet(book, await read("_rels/workbook.xml.rels"))}`);
  if (!sheet) throw new Error("It has no sheet.");
  const strings = elements("si", await read("sharedStrings.xml")).map(({ content }) => textOf(content));
  const isDate = /\sdate1904="(1|true)"/.test(book) ? dateStyles(await read("styles.xml")) : [];

  /** What one sees in the cell; a date as the number that spreadsheets keep for it. */
  function readValue({ tag, content }: Element): CellValue | undefined {
    const type = attribute(tag, "t");
    if (type === "inlineStr") return textOf(content);
    const value = elements("v", content)[0]?.content;
    if (!value || type === "e") return undefined;
    if (type === "s") return strings[Number(value)];
    if (type === "str") return decode(value);
    if (type === "b") return value !== "0";
    if (type === "d") return Date.parse(value) / DAY_MS + EXCEL_EPOCH_OFFSET_DAYS;
    return Number(value) + (isDate[Number(attribute(tag, "s"))] ? DAYS_UNTIL_1904 : 0);
  }

  const rows = new Map<number, Cells>();
  let length = 0;
  let tail = "";
  for await (const xml of cutBetweenRows(unzipText(sheet))) {
    tail = xml;
    // Where neither a value nor a text ends, there are only formats.
    if (!xml.includes("v>") && !xml.includes("is>")) continue;
    for (const cell of elements("c", xml)) {
      const value = readValue(cell);
      if (value === undefined || value === "") continue;
      const { row, column } = placeOf(attribute(cell.tag, "r"));
      if (!rows.has(row)) rows.set(row, []);
      rows.get(row)![column] = value;
    }
    length += xml.length;
    if (rows.size > MAX_ROWS || length > MAX_LENGTH) throw new TooLarge();
  }
  fillMergedCells(rows, tail);
  return [...rows.values()];
}

/** All cells that were merged hold the value of the first, as far as the sheet is filled at all. */
function fillMergedCells(rows: Map<number, Cells>, xml: string): void {
  const width = Math.max(0, ...Array.from(rows.values(), (cells) => cells.length));
  let filled = 0;
  for (const { tag } of elements("mergeCell", xml)) {
    const [first, last] = attribute(tag, "ref").split(":").map(placeOf);
    const value = rows.get(first.row)?.[first.column];
    for (let row = first.row; row <= last.row; row++) {
      const cells = rows.get(row);
      for (let column = first.column; cells && column <= last.column && column < width; column++) {
        cells[column] = value;
        if (++filled > MAX_CELLS) throw new TooLarge();
      }
    }
  }
}

/** Charts can have sheets of their own, which have no cells. */
function firstSheet(book: string, relations: string): string | undefined {
  const targets = new Map(
    elements("Relationship", relations).map(({ tag }) => [attribute(tag, "Id"), attribute(tag, "Target")]),
  );
  return elements("sheet", book)
    .map(({ tag }) => targets.get(attribute(tag, "r:id"))?.replace(/^\/xl\//, ""))
    .find((target) => target?.startsWith("worksheets/"));
}

/** Which of the workbook's styles show a number as a date or a time. */
function dateStyles(styles: string): boolean[] {
  const codes = new Map(
    elements("numFmt", styles).map(({ tag }) => [attribute(tag, "numFmtId"), attribute(tag, "formatCode")]),
  );
  return elements("xf", elements("cellXfs", styles)[0]?.content ?? "").map(({ tag }) => {
    const format = attribute(tag, "numFmtId");
    const code = codes.get(format)?.replace(/\[[^\]]*\]|&quot;.*?&quot;/g, "");
    return code === undefined ? /^(1[4-9]|2[0-2]|4[5-7])$/.test(format) : /[dmyhs]/i.test(code);
  });
}

/** The pieces of a sheet, each cut off before a row begins. The last one has all that follows the rows. */
async function* cutBetweenRows(pieces: AsyncIterable<string>): AsyncGenerator<string> {
  let rest = "";
  for await (const piece of pieces) {
    const end = piece.lastIndexOf("<row ");
    if (end >= 0) yield rest + piece.slice(0, end);
    rest = end >= 0 ? piece.slice(end) : rest + piece;
    if (rest.length > MAX_LENGTH) throw new TooLarge();
  }
  yield rest;
}

async function wholeText(part: ZippedFile | undefined): Promise<string> {
  let text = "";
  for await (const piece of part ? unzipText(part) : []) {
    text += piece;
    if (text.length > MAX_LENGTH) throw new TooLarge();
  }
  return text;
}

/** "B12" is the second cell of row 12. */
function placeOf(reference: string): { row: number; column: number } {
  const [, letters, row] = /^([A-Z]{1,3})(\d{1,7})$/.exec(reference)!;
  const column = [...letters].reduce((number, letter) => number * 26 + letter.charCodeAt(0) - 64, 0);
  return { row: Number(row), column: column - 1 };
}
