/** How long the base64 text of a file may be: three bytes take four characters. */
export const FILE_LIMITS = { document: 11_000_000, logo: 1_100_000, mailAttachment: 24_000_000 };

export function tooLarge(limit: number): string {
  const kilobytes = (limit * 3) / 4 / 1000;
  const most =
    kilobytes < 1000 ? `${Math.floor(kilobytes / 100) * 100} kB` : `${Math.floor(kilobytes / 1000)} MB`;
  return `This file is too large. ${most} is the most.`;
}

export const EMPTY_FILE = "This file is empty. Choose another one.";

/** They turn the writing around, so that "fdp.exe" reads as "exe.pdf". */
const TURNING_SIGNS = /[\u202a-\u202e\u2066-\u2069]/g;

/** A file's name as it reads from left to right. */
export const inReadingOrder = (fileName: string): string => fileName.replace(TURNING_SIGNS, "") || "file";
