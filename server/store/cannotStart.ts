import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";

/** Tells a second server who is here. Whether that still holds, the lock on the records says. */
export const signIn = (folder: string): string => join(folder, "running.txt");
const whoIsIn = (folder: string) =>
  existsSync(signIn(folder)) ? readFileSync(signIn(folder), "utf8") : "just starting";

const PUT_BACK = "Put back the whole folder from your last copy.";
const SENTENCES = {
  inUse: (folder: string) =>
    `Another Kavlo server works in ${folder}: ${whoIsIn(folder)}. End it, or name another folder in KAVLO_DATA.`,
  damaged: (folder: string) => `The file kavlo.db in ${folder} is damaged. ${PUT_BACK}`,
  noDatabase: (folder: string) => `The file kavlo.db in ${folder} is no database. ${PUT_BACK}`,
  newer: (folder: string) => `A newer version of Kavlo has worked in ${folder}. Start that one.`,
  noRecords: (folder: string) =>
    `The file kavlo.db is missing in ${folder}, though its key is there. ${PUT_BACK}`,
  noKey: (folder: string) =>
    `The file vault.key in ${folder} is missing, or isn't the key to the passwords kept there. ${PUT_BACK} If the key is lost for good, start with KAVLO_WITHOUT_KEY=yes: all stays but these passwords, which are to be entered again.`,
  closed: (folder: string) =>
    `The server may not read and write all that is in ${folder}. Make the user that it runs as the owner, on a disk that can be written to, or name another folder in KAVLO_DATA.`,
  diskFull: (folder: string) => `There is no room on the disk for ${folder}. Make some, and start again.`,
};
type Fault = keyof typeof SENTENCES;

/** Why the server can't start, in words for whoever looks after it. */
export class CannotStart extends Error {
  constructor(fault: Fault, folder: string, options?: ErrorOptions) {
    super(SENTENCES[fault](folder), options);
  }
}

/** By SQLite's numbers. */
const FAULTS: Record<number, Fault | undefined> = {
  3: "closed",
  5: "inUse",
  8: "closed",
  11: "damaged",
  13: "diskFull",
  14: "closed",
  26: "noDatabase",
};

/** By the system's names. */
const FILE_FAULTS: Record<string, Fault | undefined> = {
  EACCES: "closed",
  EPERM: "closed",
  EROFS: "closed",
  ENOSPC: "diskFull",
};

/** The same in words, where it is a known fault of the folder. */
export function inWords(cause: unknown, folder: string): unknown {
  const { code = "", errcode = 0 } = cause as { code?: string; errcode?: number };
  // The lower byte tells the kind of failure, the others tell it more closely.
  const fault = FILE_FAULTS[code] ?? FAULTS[errcode & 0xff];
  return fault ? new CannotStart(fault, folder, { cause }) : cause;
}
