import { posix } from "node:path";
import type { CellValue } from "@/bridge/channels";
import { type Cells, MAX_CELLS, MAX_ROWS, type NumberedRows, TooLarge, Unreadable } from "./sheet";
import { type Attributes, readXml } from "./xml";
import { readZip, type ZippedFile } from "./zip";

const DAY_MS = 86_400_000;
/** From 30 December 1899, where spreadsheets begin to count, to 1 January 1970. */
const EXCEL_EPOCH_OFFSET_DAYS = 25_569;
/** Excel for Mac long began to count in 1904. */
const DAYS_UNTIL_1904 = 1462;

/** The formats that every workbook has without writing them down, as far as they show dates and times. */
const BUILT_IN_DATES = /^(1[4-9]|2[0-2]|4[5-7])$/;

/** The form of old workbooks, in which new ones with a password are wrapped. */
const OLD_BEGINNING = Buffer.from("d0cf11e0a1b11ae1", "hex");
const ZIP_BEGINNING = Buffer.from("PK\x03\x04", "latin1");
const ENCRYPTED = Buffer.from("EncryptedPackage", "utf16le");

const HAS_PASSWORD = "This workbook has a password. Save a copy without one and import that.";
const IS_OLD = "This is a workbook in the old .xls form. Open it, save it as .xlsx and import that.";
const HAS_NO_SHEET =
  "This workbook has no sheet with cells, or hides them all. Show the list's sheet, or copy it into a new workbook.";

/** What a part of the workbook refers to. */
interface Related {
  id: string | undefined;
  kind: string;
  name: string;
  file: ZippedFile | undefined;
}

const beginsWith = (file: Buffer, beginning: Buffer) => file.subarray(0, beginning.length).equals(beginning);

/** Whether a file is one, whatever its name says. */
export const isWorkbook = (file: Buffer) =>
  beginsWith(file, ZIP_BEGINNING) || beginsWith(file, OLD_BEGINNING);

/**
 * The rows of a workbook's first sheet that hold a value. Many a list is formatted down to the last of a million rows,
 * and whoever keeps each cell with its format fills the memory: here only values cost anything.
 */
export async function readXlsx(file: Buffer): Promise<NumberedRows> {
  if (beginsWith(file, OLD_BEGINNING)) {
    throw new Unreadable(file.includes(ENCRYPTED) ? HAS_PASSWORD : IS_OLD);
  }
  try {
    return await readFirstSheet(readZip(file));
  } catch (cause) {
    if (cause instanceof Unreadable) throw cause;
    throw new Error("This is no Excel workbook. Save it as .xlsx or .csv and try again.", { cause });
  }
}

async function readFirstSheet(files: Map<string, ZippedFile>): Promise<NumberedRows> {
  const book = (await readRelated("", files)).find(({ kind }) => kind === "officeDocument");
  if (!book) throw new Error("It is no workbook.");
  const parts = await readRelated(book.name, files);
  const fileOf = (kind: string) => parts.find((part) => part.kind === kind)?.file;

  let isFrom1904 = false;
  const sheets: Related[] = [];
  await readXml(book.file, {
    begins(element, attributes) {
      if (element === "workbookPr") isFrom1904 = isTrue(attributes.date1904);
      if (element !== "sheet" || /hidden/i.test(attributes.state ?? "")) return;
      const [, id] = Object.entries(attributes).find(([name]) => name.endsWith(":id")) ?? [];
      // Charts can have sheets of their own, which have no cells.
      sheets.push(...parts.filter((part) => part.id === id && part.kind === "worksheet"));
    },
  });
  const [sheet] = sheets;
  if (!sheet?.file) throw new Unreadable(HAS_NO_SHEET);
  const strings = await readStrings(fileOf("sharedStrings"));
  const formats = (await readFormats(fileOf("styles"))).map((code) => formatOf(code, isFrom1904));
  return readRows(sheet.file, strings, formats);
}

async function readRelated(part: string, files: Map<string, ZippedFile>): Promise<Related[]> {
  const { dir, base } = posix.parse(part);
  const related: Related[] = [];
  await readXml(files.get(posix.join(dir, "_rels", `${base}.rels`)), {
    begins(element, { Id, Type = "", Target = "" }) {
      if (element !== "Relationship") return;
      const name = posix.resolve("/", dir, Target).slice(1);
      related.push({ id: Id, kind: posix.basename(Type), name, file: files.get(name) });
    },
  });
  return related;
}

/** The texts that cells refer to by their place. */
async function readStrings(file: ZippedFile | undefined): Promise<string[]> {
  const strings: string[] = [];
  let string = "";
  await readXml(file, {
    ends(element, text, parent) {
      if (isContent(element, parent)) string += text;
      if (element !== "si") return;
      if (strings.push(unescaped(string)) > MAX_CELLS) throw new TooLarge();
      string = "";
    },
  });
  return strings;
}

/** How each of the workbook's styles shows a number. */
async function readFormats(file: ZippedFile | undefined): Promise<string[]> {
  const codes = new Map<string, string>();
  let formats: string[] = [];
  await readXml(file, {
    begins(element, { numFmtId = "", formatCode = "" }) {
      if (element === "numFmt") codes.set(numFmtId, formatCode);
      // Those of the cells follow after others.
      if (element === "cellXfs") formats = [];
      if (element === "xf") formats.push(codes.get(numFmtId) ?? (BUILT_IN_DATES.test(numFmtId) ? "d" : ""));
    },
  });
  return formats;
}

/** Turns the number that a cell keeps into what it stands for. */
type Format = (number: number) => CellValue;

/** What stands in a format for itself: a text in quotes, and a letter behind a backslash. */
const LITERAL = /"([^"]*)"|\\(.)/g;
/** Zeros alone, as in 0000, or behind a text, as in "CL-"0000. */
const CODE = /^((?:"[^"]*"|\\.|[-/ ])*)(0+)(?:;.*)?$/s;

function formatOf(format: string, isFrom1904: boolean): Format {
  const [, before = "", zeros = ""] = CODE.exec(format) ?? [];
  const text = before.replace(LITERAL, "$1$2");
  // A number with such a format is a code. One zero behind a sign such as "₹" still shows an amount.
  if (zeros.length > 1 || (zeros && /[\p{L}\d]/u.test(text))) {
    return (number) =>
      Number.isInteger(number) && number >= 0 ? text + String(number).padStart(zeros.length, "0") : number;
  }
  const isDate = /[dmyhs]/i.test(format.replace(/\[[^\]]*\]/g, "").replace(LITERAL, ""));
  // Below 1 it is a time of no day.
  return (number) => (isFrom1904 && isDate && number >= 1 ? number + DAYS_UNTIL_1904 : number);
}

async function readRows(
  file: ZippedFile,
  strings: string[],
  formats: readonly Format[],
): Promise<NumberedRows> {
  const rows = new Map<number, Cells>();
  let size = 0;
  let place = { row: 0, column: -1 };
  let cell: Attributes = {};
  let content = "";

  await readXml(file, {
    begins(element, attributes) {
      // Many programs leave the places out: then each comes after the last.
      if (element === "row") place = { row: Number(attributes.r ?? place.row + 1), column: -1 };
      if (element === "c") {
        place = attributes.r ? placeOf(attributes.r) : { ...place, column: place.column + 1 };
        cell = attributes;
        content = "";
      }
      if (element === "mergeCell") fillDown(rows, attributes.ref);
    },
    ends(element, text, parent) {
      if (isContent(element, parent)) content += text;
      if (element !== "c" || content === "") return;
      const value = valueIn(cell, content, strings, formats);
      if (value === undefined || value === "") return;
      if (!rows.has(place.row)) rows.set(place.row, []);
      rows.get(place.row)![place.column] = value;
      if (++size > MAX_CELLS || rows.size > MAX_ROWS) throw new TooLarge();
    },
  });
  return rows;
}

/** What one sees in the cell; a date as the number that spreadsheets keep for it. */
function valueIn(
  { t: type, s: style }: Attributes,
  content: string,
  strings: string[],
  formats: readonly Format[],
): CellValue | undefined {
  if (type === "s") return strings[Number(content)];
  if (type === "str" || type === "inlineStr") return unescaped(content);
  if (type === "b") return isTrue(content);
  if (type === "e") return undefined;
  const number =
    type === "d"
      ? Date.parse(content.replace(/Z?$/, "Z")) / DAY_MS + EXCEL_EPOCH_OFFSET_DAYS
      : Number(content);
  if (Number.isNaN(number)) return content;
  // Spreadsheets compute with more digits than they show: 1500 * 1.1 is 1650.0000000000002.
  const shown = Number(number.toPrecision(15));
  return formats[Number(style)]?.(shown) ?? shown;
}

/** Cells merged below each other are one value for several rows; beside each other they are a wide one. */
function fillDown(rows: Map<number, Cells>, range = ""): void {
  const [first, last = first] = range.split(":").map(placeOf);
  const value = rows.get(first.row)?.[first.column];
  for (let row = first.row + 1; row <= last.row; row++) {
    const cells = rows.get(row);
    if (cells) cells[first.column] = value;
  }
}

/** "B12" is the second cell of row 12. */
function placeOf(reference: string): { row: number; column: number } {
  const [, letters, row] = /^([A-Z]{1,3})(\d{1,7})$/.exec(reference)!;
  const column = [...letters].reduce((number, letter) => number * 26 + letter.charCodeAt(0) - 64, 0);
  return { row: Number(row), column: column - 1 };
}

/** Texts and values, but not the hints on how to pronounce a text. */
const isContent = (element: string, parent: string | undefined): boolean =>
  element === "v" || (element === "t" && parent !== "rPh");

const isTrue = (written: string | undefined): boolean => written === "1" || written === "true";

/** Characters that XML can't hold, and the line breaks of Windows, are written as "_x000D_". */
const unescaped = (text: string): string =>
  text.replace(/_x([\dA-F]{4})_/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
