import { FILE_LIMITS } from "@/contract/constants/files";

const MOST_FILES = 10;

/** Parts the files of a mail that is passed on: what one mail can take of them, and what stays behind. */
export function splitByMailLimits<File extends { size: number }>(files: readonly File[]) {
  const accepted: File[] = [];
  const omitted: File[] = [];
  let length = 0;
  for (const file of files) {
    const more = Math.ceil(file.size / 3) * 4;
    const fits = accepted.length < MOST_FILES && length + more <= FILE_LIMITS.mailAttachment;
    (fits ? accepted : omitted).push(file);
    if (fits) length += more;
  }
  return { accepted, omitted };
}
