import {
  closeSync,
  copyFileSync,
  cpSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readdirSync,
  rmSync,
  statSync,
  truncateSync,
  utimesSync,
  writeFileSync,
  writeSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { openDataFolder } from "./dataFolder";

const root = mkdtempSync(join(tmpdir(), "kavlo-folder-"));
afterAll(() => rmSync(root, { recursive: true }));

const open = (folder: string) => {
  const { store, vault, close } = openDataFolder(folder, 4600);
  return { store, vault, close, firm: store.firm("rao", { id: null, now: () => "2027-01-05" }) };
};
const times = { createdAt: "2027-01-05", updatedAt: "2027-01-05" };
const password = { ...times, clientId: "silk", masterId: "gst", username: "SILK2027" };
const conversation = {
  kind: "direct",
  clientId: null,
  progress: {},
  messageCount: 0,
  lastMessageId: null,
  activeAt: "2027-01-05",
} as const;

test("only its owner can read what the server keeps, also in a folder that was open", () => {
  const folder = join(root, "open");
  mkdirSync(folder, { mode: 0o755 });
  const { close } = open(folder);
  const kept = readdirSync(folder);
  expect(kept).toContain("kavlo.db");
  for (const name of [".", ...kept]) {
    expect([name, statSync(join(folder, name)).mode & 0o077]).toEqual([name, 0]);
  }
  close();
});

test("an older copy of the records can be put back alone, also after the server was killed", () => {
  const folder = join(root, "copied");
  const [records, log, copy, logLeft] = ["kavlo.db", "kavlo.db-wal", "copy", "log"].map((name) =>
    join(folder, name),
  );
  const write = (ids: string[]) => {
    const { firm, close } = open(folder);
    for (const id of ids) firm.write("notes", { id, blocks: [] });
    copyFileSync(log, logLeft);
    close();
  };
  write(["asha"]);
  copyFileSync(records, copy);
  for (const wasKilled of [false, true]) {
    write(["ravi", "meera"]);
    copyFileSync(copy, records);
    if (wasKilled) copyFileSync(logLeft, log);
    const { firm, close } = open(folder);
    expect(firm.list("notes")).toEqual([{ id: "asha", blocks: [] }]);
    close();
  }
});

test("records are found by the entries of a list that nobody looked through before", () => {
  const folder = join(root, "older");
  const { firm, store, close } = open(folder);
  firm.write("conversations", { ...conversation, id: "two", memberIds: ["asha", "ravi"] });
  firm.write("conversations", { ...conversation, id: "none", memberIds: [] });
  store.sql(`DROP TABLE "conversations.memberIds"`).run();
  close();
  const later = open(folder);
  const found = ["asha", ""].map((memberIds) => later.firm.list("conversations", { memberIds }));
  expect(found.map((records) => records.map(({ id }) => id))).toEqual([["two"], ["none"]]);
  later.close();
});

/** As a failing disk or a careless tool does: the file is as large and as old as before. */
function overwritePages(file: string): void {
  const { atime, mtime, ctimeMs, size } = statSync(file);
  const opened = openSync(file, "r+");
  writeSync(opened, "mould ".repeat(99), size - 4096);
  closeSync(opened);
  // The clock by which files are dated ticks every few milliseconds.
  do utimesSync(file, atime, mtime);
  while (statSync(file).ctimeMs === ctimeMs);
}

test("what isn't well is said before anything is changed", () => {
  const whole = join(root, "whole");
  const { firm, vault, close } = open(whole);
  // A value that happens to be called so tells nothing of the key.
  firm.write("settings", { id: "mark", key: "mark", userId: "asha", value: { sealed: "wax" } });
  firm.write("clientPasswords", { ...password, id: "portal", sealed: vault.seal("4711") });
  expect(() => open(whole)).toThrow(`works in ${whole}: port 4600, process ${process.pid}`);
  close();
  const faults: [says: string, harm: (folder: string) => void][] = [
    ["kavlo.db is missing", (folder) => rmSync(join(folder, "kavlo.db"))],
    ["is damaged", (folder) => truncateSync(join(folder, "kavlo.db"), 200_000)],
    ["is damaged", (folder) => overwritePages(join(folder, "kavlo.db"))],
    ["is no database", (folder) => writeFileSync(join(folder, "kavlo.db"), "Dear Sir or Madam, ".repeat(99))],
    ["isn't the key", (folder) => rmSync(join(folder, "vault.key"))],
    ["isn't the key", (folder) => writeFileSync(join(folder, "vault.key"), "k".repeat(32))],
  ];
  for (const [index, [says, harm]] of faults.entries()) {
    const folder = join(root, String(index));
    cpSync(whole, folder, { recursive: true });
    // It is known as one that was closed well.
    open(folder).close();
    harm(folder);
    const before = readdirSync(folder);
    expect(() => open(folder)).toThrow(says);
    expect(readdirSync(folder)).toEqual(before);
  }
});
