import { inReadingOrder } from "@/contract/choices/files";

/** What every disk takes, beside the folder's own name. Letters of Indian scripts have three bytes each. */
const MOST_LETTERS = 150;
const MOST_BYTES = 200;

/** A long name without its last letters. Its ending stays, or nothing would open the file. */
function shortened(name: string): string {
  const ending = /\.[^.\s]{1,10}$/.exec(name)?.[0] ?? "";
  let short = "";
  for (const { segment } of new Intl.Segmenter().segment(name.slice(0, name.length - ending.length))) {
    const longer = short + segment;
    if (longer.length + ending.length > MOST_LETTERS || Buffer.byteLength(longer + ending) > MOST_BYTES)
      break;
    short = longer;
  }
  return short + ending;
}

/** "INV/2026/7.pdf" becomes "INV_2026_7.pdf": a slash would lead into another folder. */
export function cleanFileName(name: string): string {
  const named = inReadingOrder(name);
  // biome-ignore lint/suspicious/noControlCharactersInRegex: no file name may hold them.
  const clean = named.replace(/[/\\:*?"<>|\u0000-\u001f\u007f]/g, "_").trim();
  return /^\.*$/.test(clean) ? "file" : shortened(clean);
}
