import { FILE_LIMITS } from "@/contract/constants/files";

const MAX_FILES = 10;

/**
 * Splits the files of a forwarded mail into those that the new mail can contain and those that are too many or too
 * large.
 */
export function splitByMailLimits<File extends { size: number }>(files: readonly File[]) {
  const accepted: File[] = [];
  const omitted: File[] = [];
  let totalLength = 0;
  for (const file of files) {
    const encodedLength = Math.ceil(file.size / 3) * 4;
    const fits = accepted.length < MAX_FILES && totalLength + encodedLength <= FILE_LIMITS.mailAttachment;
    (fits ? accepted : omitted).push(file);
    if (fits) totalLength += encodedLength;
  }
  return { accepted, omitted };
}
