// Draws one PDF in a thread of its own: a long document takes seconds, in which nobody else would get an answer.
import { createRequire } from "node:module";
import { join } from "node:path";
import { parentPort, workerData } from "node:worker_threads";
import zlib from "node:zlib";

// The library unpacks a picture's pixels whatever its head says, and a few hundred kB can hold gigabytes. In this thread
// nothing unpacks to more than the largest picture that is let in: 25 megapixels of 4 bytes.
const { inflateSync } = zlib;
zlib.inflateSync = (packed) => inflateSync(packed, { maxOutputLength: 110_000_000 });
const { default: pdfmake } = await import("pdfmake");
/** The library's own parts, which it doesn't hand out. */
const part = createRequire(createRequire(import.meta.url).resolve("pdfmake"));

// A line may end, and a justified one stretch, between any two signs that don't hold together: "Section 180(1) (c)",
// "re- enactment". Here it does so at spaces only.
const { LineBreaker } = part("linebreak");
const { nextBreak } = LineBreaker.prototype;
LineBreaker.prototype.nextBreak = function () {
  let found = nextBreak.call(this);
  while (found && !found.required && /[^\s\u200b]/.test(this.string[found.position - 1])) {
    found = nextBreak.call(this);
  }
  return found;
};

/** What both faces that a document can be set in have, Sans and Serif. */
const COMMON = /[\n\r\x20-\x7e\xa0-\u03e1\u0400-\u052f\u1e00-\u2064\u2070-\u20c0\u2100-\u215f\u2212]/;
/** What is printed in a face of its own, whichever the document is set in. */
const OTHERS = {
  Sans: /[\u0900-\u097f]/,
  SansBengali: /[\u0980-\u09ff]/,
  SansGurmukhi: /[\u0a00-\u0a7f]/,
  SansGujarati: /[\u0a80-\u0aff]/,
  SansOriya: /[\u0b00-\u0b7f]/,
  SansTamil: /[\u0b80-\u0bff]/,
  SansTelugu: /[\u0c00-\u0c7f]/,
  SansKannada: /[\u0c80-\u0cff]/,
  SansMalayalam: /[\u0d00-\u0d7f]/,
  SansMath: /[\u2190-\u2300\u25a0-\u25ff\u2605\u2606\u2713\u27c0-\u27ff]/,
};
const others = Object.values(OTHERS).map(({ source }) => source);
/** Joiners, and the strokes that end a sentence, belong to the script before them. */
const OTHER_RUNS = new RegExp(
  `(${others.map((script) => `${script}(?:${script}|[\u0964\u0965\u200c\u200d])*`).join("|")})`,
);
const FACELESS = new RegExp(`(?!${[COMMON.source, ...others].join("|")})[^]`, "gu");

/** A letter that no face has shows that something stands there. Emojis and other signs are left out. */
function replacement(/** @type {string} */ sign) {
  const plain = sign === "\t" ? " " : sign.normalize("NFKC");
  if (plain.search(FACELESS) < 0) return plain;
  return /[\p{L}\p{N}]/u.test(sign) ? "?" : "";
}

/**
 * A word that is wider than its column would push the others off the page, so it may break: after one of its own signs,
 * else between two letters.
 */
function breakable(/** @type {string} */ text, /** @type {number} */ longestWord) {
  if (text.length <= longestWord) return text;
  const atSign = `(?=\\S{${longestWord + 1}})\\S{1,${longestWord - 1}}[-/.,;@_](?=\\S)`;
  const atLetter = `\\S{${longestWord},${2 * longestWord}}?${BETWEEN_LETTERS.source}`;
  return text.replace(new RegExp(`${atSign}|${atLetter}`, "gu"), "$&\u200b");
}
/** Neither before a vowel sign, nor after the sign that ties two consonants together. */
const BETWEEN_LETTERS =
  /(?<![\u094d\u09cd\u0a4d\u0acd\u0b4d\u0bcd\u0c4d\u0ccd\u0d4d\u200d])(?=[^\s\p{M}\u200c\u200d])/u;

/** Bengali letters hang on a line, which would be torn before many vowels: each is taken for the first of its word. */
const HANGING_TOGETHER = { fontFeatures: { init: false } };

/**
 * A text in pieces of one face each. The library forgets how a text looks when others stand in it, so each piece says
 * all of it.
 * @returns {{ text: string, font?: string }[]}
 */
function piecesOf(/** @type {any} */ text, /** @type {number} */ longestWord, look = {}) {
  if (Array.isArray(text)) return text.flatMap((part) => piecesOf(part, longestWord, look));
  if (typeof text === "object" && text !== null) {
    const { text: inner, ...own } = text;
    return piecesOf(inner, longestWord, { ...look, ...own });
  }
  const printable = breakable(String(text ?? "").replace(FACELESS, replacement), longestWord);
  const pieces = printable.split(OTHER_RUNS).map((piece, at) => {
    if (at % 2 === 0) return { ...look, text: piece };
    const [font] = Object.entries(OTHERS).find(([, script]) => script.test(piece[0]));
    return { ...look, text: piece, font, ...(font === "SansBengali" && HANGING_TOGETHER) };
  });
  return pieces.length === 1 ? pieces : pieces.filter(({ text }) => text !== "");
}

/** Where a document says what is to be read. All else in it, such as its pictures, stays as it is. */
const READ = new Set(["content", "header", "footer", "stack", "columns", "ul", "ol", "table", "body"]);

/** What grows with its longest word. Elsewhere the library breaks what is wider than the line. */
const GROWING = new Set(["columns", "table"]);
const LONGEST_IN_COLUMNS = 45;

/** @returns {unknown} */
function printable(/** @type {any} */ part, longestWord = Number.POSITIVE_INFINITY) {
  if (typeof part === "string") return printable({ text: part }, longestWord);
  if (Array.isArray(part)) return part.map((inner) => printable(inner, longestWord));
  if (typeof part !== "object" || part === null) return part;
  const node = Object.fromEntries(
    Object.entries(part).map(([name, value]) => {
      const within = GROWING.has(name) ? LONGEST_IN_COLUMNS : longestWord;
      return [name, READ.has(name) ? printable(value, within) : value];
    }),
  );
  if (!("text" in part)) return node;
  const pieces = piecesOf(part.text, part.longestWord ?? longestWord);
  return { ...node, ...(pieces.length === 1 ? pieces[0] : { text: pieces }) };
}

/** Tells the pages of a long document apart, once they are printed. */
const footer = (/** @type {number} */ page, /** @type {number} */ pages) =>
  pages > 1 &&
  printable({
    text: `${workerData.info?.title ?? ""}  ·  Page ${page} of ${pages}`,
    alignment: "center",
    fontSize: 7,
    margin: [0, 14, 0, 0],
  });

const packages = join(createRequire(import.meta.url).resolve("@expo-google-fonts/noto-sans"), "../..");
/** The files of a face. Only the two of documents are slanted, and signs are never bold. */
function filesOf(/** @type {string} */ name) {
  const folder = `noto-${name.replace(/(?<=[a-z])(?=[A-Z])/, "-").toLowerCase()}`;
  const file = (/** @type {string} */ look) => join(packages, folder, look, `Noto${name}_${look}.ttf`);
  const normal = file("400Regular");
  const bold = name === "SansMath" ? normal : file("600SemiBold");
  if (name !== "Sans" && name !== "Serif") return { normal, bold, italics: normal, bolditalics: bold };
  return { normal, bold, italics: file("400Regular_Italic"), bolditalics: file("600SemiBold_Italic") };
}
/** Each is read once one of its letters is drawn. */
const fonts = Object.fromEntries(["Serif", ...Object.keys(OTHERS)].map((name) => [name, filesOf(name)]));
const files = new Set(Object.values(fonts).flatMap((faces) => Object.values(faces)));

pdfmake.addFonts(fonts);
// A document holds all that it shows. Nothing that somebody typed makes the server read a file or an address.
pdfmake.setLocalAccessPolicy((/** @type {string} */ path) => files.has(path));
pdfmake.setUrlAccessPolicy(() => false);

pdfmake.addTableLayouts({
  // Lines around all cells, but not above a heading.
  grid: {
    hLineWidth: (/** @type {number} */ line, /** @type {any} */ { table }) =>
      line === 0 && table.headerRows > 1 ? 0 : 1,
  },
  // A thin line below each row. Functions can't be handed over to this thread, so they stand here.
  lines: {
    hLineWidth: (/** @type {number} */ line, /** @type {any} */ { table }) =>
      line < (table.headerRows || 1) ? 0 : 0.5,
    hLineColor: () => "#d5dbe5",
    vLineWidth: () => 0,
    paddingTop: () => 4,
    paddingBottom: () => 4,
  },
});

const defaultStyle = { font: "Sans", ...workerData.defaultStyle };
const document = { footer, ...printable(workerData), defaultStyle };

/** How high something is that is as wide as the page, with its margins. */
async function heightOf(/** @type {unknown} */ content) {
  const end = { canvas: [{ type: "line", x1: 0, y1: 0, x2: 0, y2: 0 }] };
  const measured = pdfmake.createPdf({
    images: document.images,
    defaultStyle,
    pageSize: { width: document.pageSize.width, height: "auto" },
    pageMargins: 0,
    content: [content, end],
  });
  return (await measured.getStream()).page.height;
}

/** Below this the text would have a few lines a page, or none, and never end. */
const LEAST_ROOM = 85;
let hasRoom = true;
// The library leaves out what goes beyond the margin, so a header or footer of the document's own makes room for itself.
if (workerData.header || workerData.footer) {
  const [left, top, right, bottom] = document.pageMargins;
  const head = workerData.header ? await heightOf(printable(workerData.header)) : 0;
  const foot = workerData.footer ? await heightOf(printable(workerData.footer)) : 0;
  document.pageMargins = [left, Math.max(top, head), right, Math.max(bottom, foot)];
  hasRoom = document.pageSize.height - document.pageMargins[1] - document.pageMargins[3] >= LEAST_ROOM;
}

/** So much of what stands before a document's end goes to the next page with it. */
const LINES_KEPT = 2;
const ROWS_KEPT = 3;

// The library keeps a block whole or breaks it anywhere. A text or table that knows how much room is needed `below` it
// breaks before its last lines or rows where the page hasn't got that.
const { default: LayoutBuilder } = part("./LayoutBuilder.js");
const { default: TableProcessor } = part("./TableProcessor.js");
const makeRoom = (/** @type {any} */ writer, /** @type {number} */ height) => {
  if (writer.context().availableHeight < height) writer.moveToNextPage();
};
const { processLeaf } = LayoutBuilder.prototype;
LayoutBuilder.prototype.processLeaf = function (/** @type {any} */ text) {
  if (!text.below) return processLeaf.call(this, text);
  const lines = [];
  for (let line = this.buildNextLine(text); line; line = this.buildNextLine(text)) lines.push(line);
  // Nor does one line stay behind.
  const kept = lines.length > LINES_KEPT + 1 ? LINES_KEPT : lines.length;
  this.buildNextLine = () => {
    if (lines.length === kept) makeRoom(this.writer, kept * lines[0].getHeight() + text.below);
    return lines.shift();
  };
  processLeaf.call(this, text);
  delete this.buildNextLine;
};
const { beginRow } = TableProcessor.prototype;
TableProcessor.prototype.beginRow = function (/** @type {number} */ row, /** @type {any} */ writer) {
  const { table, below } = this.tableNode;
  if (below && row === table.body.length - ROWS_KEPT) makeRoom(writer, below);
  beginRow.call(this, row, writer);
};

if (hasRoom && workerData.ending?.length > 0) {
  const [left, top, right, bottom] = document.pageMargins;
  const end = { stack: printable(workerData.ending), unbreakable: true };
  const last = document.content.at(-1);
  if (last?.table?.body.length <= last?.table?.headerRows + 1 + ROWS_KEPT) {
    end.stack.unshift(document.content.pop());
  } else if (last) {
    const block = workerData.content.at(-1);
    const { table } = block;
    const rows = table && {
      ...block,
      table: { ...table, headerRows: 0, body: table.body.slice(-ROWS_KEPT) },
    };
    const stack = [...(table ? [rows] : []), ...workerData.ending];
    const height = await heightOf(printable({ stack, margin: [left, 0, right, 0] }));
    const fits = height + LEAST_ROOM < document.pageSize.height - top - bottom;
    // A paragraph may have a bullet before it, or a rule below.
    if (fits) (last.ul?.[0] ?? last.stack?.[0] ?? last).below = height;
  }
  document.content.push(end);
}
parentPort?.postMessage(hasRoom ? await pdfmake.createPdf(document).getBuffer() : undefined);
