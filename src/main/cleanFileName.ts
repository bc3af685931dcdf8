import { removeDirectionMarks } from "@/contract/constants/files";

/** Every file system accepts names within these limits. Letters of Indian scripts have three bytes each. */
const MAX_LENGTH = 150;
const MAX_BYTES = 200;

/** Keeps the extension, by which the system chooses the program to open the file. */
function shortenFileName(name: string): string {
  const extension = /\.[^.\s]{1,10}$/.exec(name)?.[0] ?? "";
  let short = "";
  for (const { segment } of new Intl.Segmenter().segment(name.slice(0, name.length - extension.length))) {
    const longer = short + segment;
    if (longer.length + extension.length > MAX_LENGTH || Buffer.byteLength(longer + extension) > MAX_BYTES)
      break;
    short = longer;
  }
  return short + extension;
}

/** Replaces what a file name can't contain: "INV/2026/7.pdf" becomes "INV_2026_7.pdf". */
export function cleanFileName(name: string): string {
  const readableName = removeDirectionMarks(name);
  // biome-ignore lint/suspicious/noControlCharactersInRegex: file names can't contain control characters.
  const clean = readableName.replace(/[/\\:*?"<>|\u0000-\u001f\u007f]/g, "_").trim();
  return /^\.*$/.test(clean) ? "file" : shortenFileName(clean);
}
