import { posix } from "node:path";
import type { CellValue } from "@/bridge/channels";
import {
  type Cells,
  MAX_CELLS,
  MAX_ROWS,
  type NumberedRows,
  SpreadsheetTooLargeError,
  UnreadableSpreadsheetError,
} from "./sheet";
import { type Attributes, readXml } from "./xml";
import { readZip, type ZippedFile } from "./zip";

const DAY_MS = 86_400_000;
/** Days from 30 December 1899, where Excel starts to count, to 1 January 1970. */
const EXCEL_EPOCH_OFFSET_DAYS = 25_569;
/** Workbooks from older versions of Excel for Mac start to count in 1904. */
const DAYS_FROM_1899_TO_1904 = 1462;

/** The ids of Excel's own date formats, which workbooks use without defining them. */
const BUILT_IN_DATE_FORMATS = /^(1[4-9]|2[0-2]|4[5-7])$/;

/** The first bytes of old .xls workbooks, and of .xlsx workbooks with a password. */
const OLD_FILE_SIGNATURE = Buffer.from("d0cf11e0a1b11ae1", "hex");
const ZIP_SIGNATURE = Buffer.from("PK\x03\x04", "latin1");
const ENCRYPTED_PACKAGE = Buffer.from("EncryptedPackage", "utf16le");

const PASSWORD_MESSAGE = "This workbook has a password. Save a copy without one and import that.";
const OLD_FORMAT_MESSAGE =
  "This workbook has the old .xls format. Open it, save it as .xlsx and import that.";
const NO_SHEET_MESSAGE =
  "This workbook has no visible sheet with data. Unhide the sheet with the list, or copy the list to a new workbook.";

/** A file in the workbook's archive to which another file refers. */
interface RelatedFile {
  id: string | undefined;
  kind: string;
  name: string;
  file: ZippedFile | undefined;
}

const hasSignature = (file: Buffer, signature: Buffer) =>
  file.subarray(0, signature.length).equals(signature);

/** Checks the contents, because the file's extension may be wrong. */
export const isWorkbook = (file: Buffer) =>
  hasSignature(file, ZIP_SIGNATURE) || hasSignature(file, OLD_FILE_SIGNATURE);

/**
 * Reads the first visible sheet. Keeps only cells with a value: many sheets have formatted cells down to the last
 * of a million rows, which would fill the memory.
 */
export async function readXlsx(file: Buffer): Promise<NumberedRows> {
  if (hasSignature(file, OLD_FILE_SIGNATURE)) {
    throw new UnreadableSpreadsheetError(
      file.includes(ENCRYPTED_PACKAGE) ? PASSWORD_MESSAGE : OLD_FORMAT_MESSAGE,
    );
  }
  try {
    return await readFirstSheet(readZip(file));
  } catch (cause) {
    if (cause instanceof UnreadableSpreadsheetError) throw cause;
    throw new Error("This isn't an Excel workbook. Save it as .xlsx or .csv and try again.", { cause });
  }
}

async function readFirstSheet(files: Map<string, ZippedFile>): Promise<NumberedRows> {
  const book = (await readRelatedFiles("", files)).find(({ kind }) => kind === "officeDocument");
  if (!book) throw new Error("It is no workbook.");
  const parts = await readRelatedFiles(book.name, files);
  const findFile = (kind: string) => parts.find((part) => part.kind === kind)?.file;

  let isFrom1904 = false;
  const sheets: RelatedFile[] = [];
  await readXml(book.file, {
    onStart(element, attributes) {
      if (element === "workbookPr") isFrom1904 = isXmlTrue(attributes.date1904);
      if (element !== "sheet" || /hidden/i.test(attributes.state ?? "")) return;
      const [, id] = Object.entries(attributes).find(([name]) => name.endsWith(":id")) ?? [];
      // Skips sheets that are charts, which have no cells.
      sheets.push(...parts.filter((part) => part.id === id && part.kind === "worksheet"));
    },
  });
  const [sheet] = sheets;
  if (!sheet?.file) throw new UnreadableSpreadsheetError(NO_SHEET_MESSAGE);
  const strings = await readSharedStrings(findFile("sharedStrings"));
  const converters = (await readNumberFormats(findFile("styles"))).map((code) =>
    createNumberConverter(code, isFrom1904),
  );
  return readSheetRows(sheet.file, strings, converters);
}

async function readRelatedFiles(path: string, files: Map<string, ZippedFile>): Promise<RelatedFile[]> {
  const { dir, base } = posix.parse(path);
  const related: RelatedFile[] = [];
  await readXml(files.get(posix.join(dir, "_rels", `${base}.rels`)), {
    onStart(element, { Id, Type = "", Target = "" }) {
      if (element !== "Relationship") return;
      const name = posix.resolve("/", dir, Target).slice(1);
      related.push({ id: Id, kind: posix.basename(Type), name, file: files.get(name) });
    },
  });
  return related;
}

/** Cells refer to these texts by their index. */
async function readSharedStrings(file: ZippedFile | undefined): Promise<string[]> {
  const strings: string[] = [];
  let string = "";
  await readXml(file, {
    onEnd(element, text, parent) {
      if (isCellText(element, parent)) string += text;
      if (element !== "si") return;
      if (strings.push(decodeEscapes(string)) > MAX_CELLS) throw new SpreadsheetTooLargeError();
      string = "";
    },
  });
  return strings;
}

/** The format of each cell style, such as "0000". All built-in date formats are returned as "d". */
async function readNumberFormats(file: ZippedFile | undefined): Promise<string[]> {
  const codes = new Map<string, string>();
  let formats: string[] = [];
  await readXml(file, {
    onStart(element, { numFmtId = "", formatCode = "" }) {
      if (element === "numFmt") codes.set(numFmtId, formatCode);
      // Formats before this element belong to named styles and not to cells.
      if (element === "cellXfs") formats = [];
      if (element === "xf")
        formats.push(codes.get(numFmtId) ?? (BUILT_IN_DATE_FORMATS.test(numFmtId) ? "d" : ""));
    },
  });
  return formats;
}

/** Turns the number that a cell stores into the value that the cell means. */
type NumberConverter = (number: number) => CellValue;

/** A text in quotes, or one character after a backslash. */
const LITERAL_TEXT = /"([^"]*)"|\\(.)/g;
/** Zeros with or without a text before them, such as 0000 or "CL-"0000. */
const CODE_FORMAT = /^((?:"[^"]*"|\\.|[-/ ])*)(0+)(?:;.*)?$/s;

function createNumberConverter(format: string, isFrom1904: boolean): NumberConverter {
  const [, before = "", zeros = ""] = CODE_FORMAT.exec(format) ?? [];
  const text = before.replace(LITERAL_TEXT, "$1$2");
  // Several zeros, or one zero after a letter or digit, format a code. A format such as "₹ "0 is for an amount.
  if (zeros.length > 1 || (zeros && /[\p{L}\d]/u.test(text))) {
    return (number) =>
      Number.isInteger(number) && number >= 0 ? text + String(number).padStart(zeros.length, "0") : number;
  }
  const isDate = /[dmyhs]/i.test(format.replace(/\[[^\]]*\]/g, "").replace(LITERAL_TEXT, ""));
  // A number below 1 is a time without a date.
  return (number) => (isFrom1904 && isDate && number >= 1 ? number + DAYS_FROM_1899_TO_1904 : number);
}

async function readSheetRows(
  file: ZippedFile,
  strings: string[],
  converters: readonly NumberConverter[],
): Promise<NumberedRows> {
  const rows = new Map<number, Cells>();
  let size = 0;
  let position = { row: 0, column: -1 };
  let cell: Attributes = {};
  let content = "";

  await readXml(file, {
    onStart(element, attributes) {
      // Many programs omit the position. The row or cell then follows the previous one.
      if (element === "row") position = { row: Number(attributes.r ?? position.row + 1), column: -1 };
      if (element === "c") {
        position = attributes.r
          ? parseCellReference(attributes.r)
          : { ...position, column: position.column + 1 };
        cell = attributes;
        content = "";
      }
      if (element === "mergeCell") fillMergedRows(rows, attributes.ref);
    },
    onEnd(element, text, parent) {
      if (isCellText(element, parent)) content += text;
      if (element !== "c" || content === "") return;
      const value = readCellValue(cell, content, strings, converters);
      if (value === undefined || value === "") return;
      if (!rows.has(position.row)) rows.set(position.row, []);
      rows.get(position.row)![position.column] = value;
      if (++size > MAX_CELLS || rows.size > MAX_ROWS) throw new SpreadsheetTooLargeError();
    },
  });
  return rows;
}

/** The value as the user sees it, but dates as Excel's day numbers. */
function readCellValue(
  { t: type, s: style }: Attributes,
  content: string,
  strings: string[],
  converters: readonly NumberConverter[],
): CellValue | undefined {
  if (type === "s") return strings[Number(content)];
  if (type === "str" || type === "inlineStr") return decodeEscapes(content);
  if (type === "b") return isXmlTrue(content);
  if (type === "e") return undefined;
  const number =
    type === "d"
      ? Date.parse(content.replace(/Z?$/, "Z")) / DAY_MS + EXCEL_EPOCH_OFFSET_DAYS
      : Number(content);
  if (Number.isNaN(number)) return content;
  // Excel shows 15 digits but stores more: 1500 * 1.1 is stored as 1650.0000000000002.
  const shown = Number(number.toPrecision(15));
  return converters[Number(style)]?.(shown) ?? shown;
}

/** Copies the value of vertically merged cells into each of their rows. */
function fillMergedRows(rows: Map<number, Cells>, range = ""): void {
  const [first, last = first] = range.split(":").map(parseCellReference);
  const value = rows.get(first.row)?.[first.column];
  for (let row = first.row + 1; row <= last.row; row++) {
    const cells = rows.get(row);
    if (cells) cells[first.column] = value;
  }
}

/** "B12" is row 12, column 1: columns are counted from 0. */
function parseCellReference(reference: string): { row: number; column: number } {
  const [, letters, row] = /^([A-Z]{1,3})(\d{1,7})$/.exec(reference)!;
  const column = [...letters].reduce((number, letter) => number * 26 + letter.charCodeAt(0) - 64, 0);
  return { row: Number(row), column: column - 1 };
}

/** Excludes the pronunciation hints in `rPh` elements. */
const isCellText = (element: string, parent: string | undefined): boolean =>
  element === "v" || (element === "t" && parent !== "rPh");

const isXmlTrue = (written: string | undefined): boolean => written === "1" || written === "true";

/** Decodes characters that Excel writes as "_x000D_", such as the line breaks of Windows. */
const decodeEscapes = (text: string): string =>
  text.replace(/_x([\dA-F]{4})_/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
