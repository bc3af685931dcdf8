/** The maximum lengths of files as base64 text, which has four characters for three bytes. */
export const FILE_LIMITS = { document: 11_000_000, logo: 1_100_000, mailAttachment: 24_000_000 };

export function fileTooLargeMessage(maxBase64Length: number): string {
  const kilobytes = (maxBase64Length * 3) / 4 / 1000;
  const maxSize =
    kilobytes < 1000 ? `${Math.floor(kilobytes / 100) * 100} kB` : `${Math.floor(kilobytes / 1000)} MB`;
  return `This file is too large. The limit is ${maxSize}.`;
}

export const EMPTY_FILE_MESSAGE = "This file is empty. Choose another one.";

/** Unicode characters that reverse the text after them: they can make "fdp.exe" look like "exe.pdf". */
const DIRECTION_MARKS = /[\u202a-\u202e\u2066-\u2069]/g;

/** Returns "file" if the name has no other characters. */
export const removeDirectionMarks = (fileName: string): string =>
  fileName.replace(DIRECTION_MARKS, "") || "file";
