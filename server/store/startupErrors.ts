import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";

/**
 * This file describes the running server, for the error message of a second one. It may be outdated: only the database
 * lock shows whether that server still runs.
 */
export const runningFilePath = (folder: string): string => join(folder, "running.txt");
const describeRunningServer = (folder: string) =>
  existsSync(runningFilePath(folder)) ? readFileSync(runningFilePath(folder), "utf8") : "just starting";

const PUT_BACK = "Restore the whole folder from your last backup.";
const MESSAGES = {
  inUse: (folder: string) =>
    `Another Kavlo server is using ${folder}: ${describeRunningServer(folder)}. Stop it, or set KAVLO_DATA to another folder.`,
  damaged: (folder: string) => `The file kavlo.db in ${folder} is damaged. ${PUT_BACK}`,
  noDatabase: (folder: string) => `The file kavlo.db in ${folder} isn't a database. ${PUT_BACK}`,
  newer: (folder: string) => `${folder} was last used by a newer version of Kavlo. Start that version.`,
  noRecords: (folder: string) =>
    `The file kavlo.db is missing in ${folder}, although the file vault.key exists. ${PUT_BACK}`,
  noKey: (folder: string) =>
    `The file vault.key in ${folder} is missing, or can't decrypt the stored passwords. ${PUT_BACK} If the key is lost, start with KAVLO_WITHOUT_KEY=yes. Only the stored passwords are lost then, and must be entered again.`,
  closed: (folder: string) =>
    `The server can't read and write all files in ${folder}. Make the system user who runs the server the owner of this folder, check that the disk isn't write-protected, or set KAVLO_DATA to another folder.`,
  diskFull: (folder: string) => `The disk that contains ${folder} is full. Free some space, and start again.`,
};
type Fault = keyof typeof MESSAGES;

/** Explains to the administrator why the server can't start. */
export class StartupError extends Error {
  constructor(fault: Fault, folder: string, options?: ErrorOptions) {
    super(MESSAGES[fault](folder), options);
  }
}

/** Known SQLite errors, by their code. */
const SQLITE_FAULTS: Record<number, Fault | undefined> = {
  3: "closed",
  5: "inUse",
  8: "closed",
  11: "damaged",
  13: "diskFull",
  14: "closed",
  26: "noDatabase",
};

/** Known file system errors, by their code. */
const FILE_FAULTS: Record<string, Fault | undefined> = {
  EACCES: "closed",
  EEXIST: "closed",
  ENOTDIR: "closed",
  EPERM: "closed",
  EROFS: "closed",
  ENOSPC: "diskFull",
};

/** Returns `cause` unchanged if it is no known problem of the data folder. */
export function toStartupError(cause: unknown, folder: string): unknown {
  const { code = "", errcode = 0 } = cause as { code?: string; errcode?: number };
  // The lower byte is SQLite's main error code. The other bytes contain details.
  const fault = FILE_FAULTS[code] ?? SQLITE_FAULTS[errcode & 0xff];
  return fault ? new StartupError(fault, folder, { cause }) : cause;
}
