import { inReadingOrder } from "@/contract/choices/files";

/** "INV/2026/7.pdf" becomes "INV_2026_7.pdf": a slash would lead into another folder. */
export function cleanFileName(name: string): string {
  const named = inReadingOrder(name);
  // biome-ignore lint/suspicious/noControlCharactersInRegex: no file name may hold them.
  const clean = named.replace(/[/\\:*?"<>|\u0000-\u001f\u007f]/g, "_").trim();
  return /^\.*$/.test(clean) ? "file" : clean;
}
