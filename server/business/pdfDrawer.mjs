// Draws one PDF in a worker thread: a long document takes seconds, which would block all other requests.
import { createRequire } from "node:module";
import { join } from "node:path";
import { parentPort, workerData } from "node:worker_threads";
import zlib from "node:zlib";

// pdfmake unpacks all pixels of a picture, whatever size its header states, and a few hundred kB can unpack to
// gigabytes. This limit fits the largest picture that Kavlo accepts: 25 megapixels of 4 bytes.
const { inflateSync } = zlib;
zlib.inflateSync = (packed) => inflateSync(packed, { maxOutputLength: 110_000_000 });
const { default: pdfmake } = await import("pdfmake");
/** Loads modules that pdfmake uses internally and doesn't export. */
const requireFromPdfmake = createRequire(createRequire(import.meta.url).resolve("pdfmake"));

// By default a line can also break after punctuation, as in "Section 180(1) (c)" or "re- enactment", and justified text
// gets gaps there. Here lines break and stretch at spaces only.
const { LineBreaker } = requireFromPdfmake("linebreak");
const { nextBreak } = LineBreaker.prototype;
LineBreaker.prototype.nextBreak = function () {
  let found = nextBreak.call(this);
  while (found && !found.required && /[^\s\u200b]/.test(this.string[found.position - 1])) {
    found = nextBreak.call(this);
  }
  return found;
};

/** Characters that both document fonts, Sans and Serif, contain. */
const COMMON_CHARACTERS =
  /[\n\r\x20-\x7e\xa0-\u03e1\u0400-\u052f\u1e00-\u2064\u2070-\u20c0\u2100-\u215f\u2212]/;
/** Characters that are printed in a font of their own, whichever font the document uses. */
const SCRIPT_FONTS = {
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
const scriptPatterns = Object.values(SCRIPT_FONTS).map(({ source }) => source);
/** Joiners and dandas (the full stops of Indian scripts) belong to the script before them. */
const SCRIPT_FONT_RUNS = new RegExp(
  `(${scriptPatterns.map((script) => `${script}(?:${script}|[\u0964\u0965\u200c\u200d])*`).join("|")})`,
);
const UNPRINTABLE = new RegExp(`(?!${[COMMON_CHARACTERS.source, ...scriptPatterns].join("|")})[^]`, "gu");

/** Replaces a letter that no font contains with "?", and removes emojis and other symbols. */
function replaceUnprintable(/** @type {string} */ character) {
  const plain = character === "\t" ? " " : character.normalize("NFKC");
  if (plain.search(UNPRINTABLE) < 0) return plain;
  return /[\p{L}\p{N}]/u.test(character) ? "?" : "";
}

/**
 * Lets words with more letters than `maxWordLength` break after punctuation, else between letters. Otherwise they would
 * push other columns off the page.
 */
function allowWordBreaks(/** @type {string} */ text, /** @type {number} */ maxWordLength) {
  if (text.length <= maxWordLength) return text;
  const afterPunctuation = `(?=\\S{${maxWordLength + 1}})\\S{1,${maxWordLength - 1}}[-/.,;@_](?=\\S)`;
  const betweenLetters = `\\S{${maxWordLength},${2 * maxWordLength}}?${LETTER_BOUNDARY.source}`;
  return text.replace(new RegExp(`${afterPunctuation}|${betweenLetters}`, "gu"), "$&\u200b");
}
/** Where a word may break: not before a vowel sign, nor after the sign (virama) that joins two consonants. */
const LETTER_BOUNDARY =
  /(?<![\u094d\u09cd\u0a4d\u0acd\u0b4d\u0bcd\u0c4d\u0ccd\u0d4d\u200d])(?=[^\s\p{M}\u200c\u200d])/u;

/**
 * Turns off the vowel forms for the start of a word. pdfmake uses them inside words as well, which leaves gaps in the
 * line along the top of Bengali letters.
 */
const BENGALI_FONT_OPTIONS = { fontFeatures: { init: false } };

/**
 * Splits a text into pieces of one font each. Every piece gets the full style, because pdfmake ignores the style of a
 * text that contains other texts.
 * @returns {{ text: string, font?: string }[]}
 */
function splitByFont(/** @type {any} */ text, /** @type {number} */ maxWordLength, style = {}) {
  if (Array.isArray(text)) return text.flatMap((part) => splitByFont(part, maxWordLength, style));
  if (typeof text === "object" && text !== null) {
    const { text: inner, ...ownStyle } = text;
    return splitByFont(inner, maxWordLength, { ...style, ...ownStyle });
  }
  const printable = allowWordBreaks(
    String(text ?? "").replace(UNPRINTABLE, replaceUnprintable),
    maxWordLength,
  );
  const pieces = printable.split(SCRIPT_FONT_RUNS).map((piece, index) => {
    if (index % 2 === 0) return { ...style, text: piece };
    const [font] = Object.entries(SCRIPT_FONTS).find(([, script]) => script.test(piece[0]));
    return { ...style, text: piece, font, ...(font === "SansBengali" && BENGALI_FONT_OPTIONS) };
  });
  return pieces.length === 1 ? pieces : pieces.filter(({ text }) => text !== "");
}

/** Properties that contain text. All others, such as pictures, stay unchanged. */
const TEXT_PROPERTIES = new Set([
  "content",
  "header",
  "footer",
  "stack",
  "columns",
  "ul",
  "ol",
  "table",
  "body",
]);

/** Layouts that grow as wide as their longest word. Elsewhere pdfmake breaks a word that is wider than the line. */
const WIDENED_BY_WORDS = new Set(["columns", "table"]);
const MAX_WORD_LENGTH_IN_COLUMNS = 45;

/**
 * Prepares a part of the document for pdfmake: each text gets fonts that contain its characters, and long words may
 * break.
 * @returns {unknown}
 */
function addFontsAndWordBreaks(/** @type {any} */ part, maxWordLength = Number.POSITIVE_INFINITY) {
  if (typeof part === "string") return addFontsAndWordBreaks({ text: part }, maxWordLength);
  if (Array.isArray(part)) return part.map((inner) => addFontsAndWordBreaks(inner, maxWordLength));
  if (typeof part !== "object" || part === null) return part;
  const node = Object.fromEntries(
    Object.entries(part).map(([name, value]) => {
      const maxInnerWordLength = WIDENED_BY_WORDS.has(name) ? MAX_WORD_LENGTH_IN_COLUMNS : maxWordLength;
      return [name, TEXT_PROPERTIES.has(name) ? addFontsAndWordBreaks(value, maxInnerWordLength) : value];
    }),
  );
  if (!("text" in part)) return node;
  const pieces = splitByFont(part.text, part.maxWordLength ?? maxWordLength);
  return { ...node, ...(pieces.length === 1 ? pieces[0] : { text: pieces }) };
}

/** Shows the title and page number if a document has more than one page. */
const footer = (/** @type {number} */ page, /** @type {number} */ pages) =>
  pages > 1 &&
  addFontsAndWordBreaks({
    text: `${workerData.info?.title ?? ""}  ·  Page ${page} of ${pages}`,
    alignment: "center",
    fontSize: 7,
    margin: [0, 14, 0, 0],
  });

const packages = join(createRequire(import.meta.url).resolve("@expo-google-fonts/noto-sans"), "../..");
/** Only Sans and Serif have italic files, and SansMath has no bold one. */
function fontFiles(/** @type {string} */ name) {
  const folder = `noto-${name.replace(/(?<=[a-z])(?=[A-Z])/, "-").toLowerCase()}`;
  const file = (/** @type {string} */ variant) =>
    join(packages, folder, variant, `Noto${name}_${variant}.ttf`);
  const normal = file("400Regular");
  const bold = name === "SansMath" ? normal : file("600SemiBold");
  if (name !== "Sans" && name !== "Serif") return { normal, bold, italics: normal, bolditalics: bold };
  return { normal, bold, italics: file("400Regular_Italic"), bolditalics: file("600SemiBold_Italic") };
}
/** pdfmake reads a font file only when it prints a character of that font. */
const fonts = Object.fromEntries(
  ["Serif", ...Object.keys(SCRIPT_FONTS)].map((name) => [name, fontFiles(name)]),
);
const files = new Set(Object.values(fonts).flatMap((faces) => Object.values(faces)));

pdfmake.addFonts(fonts);
// Only font files may be read, and no URLs. Otherwise text that a user typed could make the server open them.
pdfmake.setLocalAccessPolicy((/** @type {string} */ path) => files.has(path));
pdfmake.setUrlAccessPolicy(() => false);

pdfmake.addTableLayouts({
  // Lines around all cells, but not above a heading row.
  grid: {
    hLineWidth: (/** @type {number} */ line, /** @type {any} */ { table }) =>
      line === 0 && table.headerRows > 1 ? 0 : 1,
  },
  // A thin line below each row. Layouts are defined here because functions can't be passed to a worker thread.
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
const document = { footer, ...addFontsAndWordBreaks(workerData), defaultStyle };

/** The height in points of content that is as wide as the page, including its margins. */
async function measureHeight(/** @type {unknown} */ content) {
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

/**
 * The least height in points that a page needs for text. If a single line doesn't fit on a page, pdfmake may add pages
 * without end.
 */
const MIN_TEXT_HEIGHT = 85;
let hasRoom = true;
// pdfmake cuts off a header or footer that is higher than the page margin, so the margins grow to fit.
if (workerData.header || workerData.footer) {
  const [left, top, right, bottom] = document.pageMargins;
  const headerHeight = workerData.header ? await measureHeight(addFontsAndWordBreaks(workerData.header)) : 0;
  const footerHeight = workerData.footer ? await measureHeight(addFontsAndWordBreaks(workerData.footer)) : 0;
  document.pageMargins = [left, Math.max(top, headerHeight), right, Math.max(bottom, footerHeight)];
  hasRoom = document.pageSize.height - document.pageMargins[1] - document.pageMargins[3] >= MIN_TEXT_HEIGHT;
}

// The signatures at the end of a document (`ending`) never stand alone on the last page: if they don't fit on the page
// of the text, this many lines or table rows of the text move to the last page with them.
const LINES_WITH_ENDING = 2;
const ROWS_WITH_ENDING = 3;

// pdfmake either keeps a whole block together or breaks it anywhere. Here a text or table with `heightBelow`, the
// points needed after it, breaks before its last lines or rows if the page has less room.
const { default: LayoutBuilder } = requireFromPdfmake("./LayoutBuilder.js");
const { default: TableProcessor } = requireFromPdfmake("./TableProcessor.js");
const breakPageIfNoRoom = (/** @type {any} */ writer, /** @type {number} */ height) => {
  if (writer.context().availableHeight < height) writer.moveToNextPage();
};
const { processLeaf } = LayoutBuilder.prototype;
LayoutBuilder.prototype.processLeaf = function (/** @type {any} */ text) {
  if (!text.heightBelow) return processLeaf.call(this, text);
  const lines = [];
  for (let line = this.buildNextLine(text); line; line = this.buildNextLine(text)) lines.push(line);
  // Keep all lines together if only one would stay on the previous page.
  const linesKeptTogether = lines.length > LINES_WITH_ENDING + 1 ? LINES_WITH_ENDING : lines.length;
  this.buildNextLine = () => {
    if (lines.length === linesKeptTogether)
      breakPageIfNoRoom(this.writer, linesKeptTogether * lines[0].getHeight() + text.heightBelow);
    return lines.shift();
  };
  processLeaf.call(this, text);
  delete this.buildNextLine;
};
const { beginRow } = TableProcessor.prototype;
TableProcessor.prototype.beginRow = function (/** @type {number} */ row, /** @type {any} */ writer) {
  const { table, heightBelow } = this.tableNode;
  if (heightBelow && row === table.body.length - ROWS_WITH_ENDING) breakPageIfNoRoom(writer, heightBelow);
  beginRow.call(this, row, writer);
};

if (hasRoom && workerData.ending?.length > 0) {
  const [left, top, right, bottom] = document.pageMargins;
  const endingBlock = { stack: addFontsAndWordBreaks(workerData.ending), unbreakable: true };
  const lastBlock = document.content.at(-1);
  if (lastBlock?.table?.body.length <= lastBlock?.table?.headerRows + 1 + ROWS_WITH_ENDING) {
    endingBlock.stack.unshift(document.content.pop());
  } else if (lastBlock) {
    const block = workerData.content.at(-1);
    const { table } = block;
    const lastRows = table && {
      ...block,
      table: { ...table, headerRows: 0, body: table.body.slice(-ROWS_WITH_ENDING) },
    };
    const stack = [...(table ? [lastRows] : []), ...workerData.ending];
    const height = await measureHeight(addFontsAndWordBreaks({ stack, margin: [left, 0, right, 0] }));
    const canStayTogether = height + MIN_TEXT_HEIGHT < document.pageSize.height - top - bottom;
    // The text may be inside a bulleted list, or in a stack with a line below it.
    if (canStayTogether) (lastBlock.ul?.[0] ?? lastBlock.stack?.[0] ?? lastBlock).heightBelow = height;
  }
  document.content.push(endingBlock);
}
parentPort?.postMessage(hasRoom ? await pdfmake.createPdf(document).getBuffer() : undefined);
