import { FILE_LIMITS } from "@/contract/constants/files";

const MOST_FILES = 10;

/** Parts the files of a mail that is passed on: what one mail can take of them, and what stays behind. */
export function filesThatFit<File extends { size: number }>(files: readonly File[]) {
  const fitting: File[] = [];
  const left: File[] = [];
  let length = 0;
  for (const file of files) {
    const more = Math.ceil(file.size / 3) * 4;
    const fits = fitting.length < MOST_FILES && length + more <= FILE_LIMITS.mailAttachment;
    (fits ? fitting : left).push(file);
    if (fits) length += more;
  }
  return { fitting, left };
}
