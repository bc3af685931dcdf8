// Draws one PDF in a thread of its own: a long document takes seconds, in which nobody else would get an answer.
import { createRequire } from "node:module";
import { parentPort, workerData } from "node:worker_threads";
import pdfmake from "pdfmake";

const require = createRequire(import.meta.url);
const fonts = {
  Sans: {
    normal: require.resolve("@expo-google-fonts/noto-sans/400Regular/NotoSans_400Regular.ttf"),
    bold: require.resolve("@expo-google-fonts/noto-sans/600SemiBold/NotoSans_600SemiBold.ttf"),
  },
  Serif: {
    normal: require.resolve("@expo-google-fonts/noto-serif/500Medium/NotoSerif_500Medium.ttf"),
  },
};
const files = new Set(Object.values(fonts).flatMap((faces) => Object.values(faces)));

pdfmake.addFonts(fonts);
// A document holds all that it shows. Nothing that somebody typed makes the server read a file or an address.
pdfmake.setLocalAccessPolicy((/** @type {string} */ path) => files.has(path));
pdfmake.setUrlAccessPolicy(() => false);

pdfmake.addTableLayouts({
  // A thin line below each row. Functions can't be handed over to this thread, so they stand here.
  lines: {
    hLineWidth: (/** @type {number} */ line) => (line === 0 ? 0 : 0.5),
    hLineColor: () => "#d5dbe5",
    vLineWidth: () => 0,
    paddingTop: () => 4,
    paddingBottom: () => 4,
  },
});

/** The fonts have none, and would print an empty box for each part of one. Signs such as "©" are letters to them. */
const EMOJIS = /(?:\p{Emoji_Presentation}|\p{Extended_Pictographic}\ufe0f)\u200d?/gu;

/**
 * A word that is wider than its column would push the others off the page, so it may break. Pictures stay as they are.
 * @returns {unknown}
 */
function printable(/** @type {unknown} */ part) {
  if (typeof part === "string") return part.replace(EMOJIS, "").replace(/\S{30}(?=\S)/g, "$&\u200b");
  if (Array.isArray(part)) return part.map(printable);
  if (typeof part !== "object" || part === null) return part;
  return Object.fromEntries(
    Object.entries(part).map(([name, value]) => [name, name === "image" ? value : printable(value)]),
  );
}

/** Tells the pages of a long document apart, once they are printed. */
const footer = (/** @type {number} */ page, /** @type {number} */ pages) =>
  pages > 1 && {
    text: `${workerData.info?.title ?? ""}  ·  Page ${page} of ${pages}`,
    alignment: "center",
    fontSize: 7,
    margin: [0, 14, 0, 0],
  };

const defaultStyle = { font: "Sans", ...workerData.defaultStyle };
const content = printable(workerData.content);
parentPort?.postMessage(
  await pdfmake.createPdf({ footer, ...workerData, content, defaultStyle }).getBuffer(),
);
