import {
  chmodSync,
  closeSync,
  copyFileSync,
  cpSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  truncateSync,
  utimesSync,
  writeFileSync,
  writeSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test, vi } from "vitest";
import { openDataFolder } from "./dataFolder";

const root = mkdtempSync(join(tmpdir(), "kavlo-folder-"));
afterAll(() => rmSync(root, { recursive: true }));

const open = (folder: string, withoutKey?: boolean) => {
  const { store, vault, close } = openDataFolder({ dataFolder: folder, port: 4600, withoutKey });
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

/** Root may read and write anything. */
function asSomebodyElse<T>(run: () => T): T {
  if (process.getuid?.() !== 0) return run();
  process.seteuid!(65534);
  try {
    return run();
  } finally {
    process.seteuid!(0);
  }
}

test("a folder that the server may not read or write is named in a sentence", () => {
  const whole = join(root, "owned");
  open(whole).close();
  chmodSync(root, 0o711);
  const closed: [folder: string, close: (folder: string) => void][] = [
    ["folder", (folder) => chmodSync(folder, 0o000)],
    ["records", (folder) => chmodSync(join(folder, "kavlo.db"), 0o000)],
    ["read-only records", (folder) => chmodSync(join(folder, "kavlo.db"), 0o444)],
    ["read-only folder", (folder) => chmodSync(folder, 0o555)],
    ["key", (folder) => chmodSync(join(folder, "vault.key"), 0o000)],
  ];
  for (const [name, close] of closed) {
    const folder = join(root, name);
    cpSync(whole, folder, { recursive: true });
    for (const file of readdirSync(folder)) chmodSync(join(folder, file), 0o666);
    chmodSync(folder, 0o777);
    close(folder);
    expect(() => asSomebodyElse(() => open(folder, true))).toThrow(
      `may not read and write all that is in ${folder}`,
    );
    chmodSync(folder, 0o700);
  }
});

test("without its key a folder opens when that is wanted: all stays but the passwords, and those in a copy", () => {
  const folder = join(root, "keyless");
  const { firm, vault, close } = open(folder);
  firm.write("clientPasswords", { ...password, id: "portal", sealed: vault.seal("4711") });
  close();
  const key = readFileSync(join(folder, "vault.key"));
  const warned = vi.spyOn(console, "error").mockImplementation(() => {});
  open(folder, true).close();
  expect(readFileSync(join(folder, "vault.key"))).toEqual(key);
  expect(warned).not.toHaveBeenCalled();

  rmSync(join(folder, "vault.key"));
  expect(() => open(folder)).toThrow("KAVLO_WITHOUT_KEY=yes");
  const later = open(folder, true);
  expect(warned.mock.calls).toEqual([[expect.stringContaining("1 password was emptied")]]);
  expect(later.firm.list("clientPasswords")).toEqual([{ ...password, id: "portal", sealed: "" }]);
  later.firm.write("clientPasswords", { ...password, id: "new", sealed: later.vault.seal("0815") });
  later.close();
  const again = open(folder);
  expect(again.vault.open(again.firm.get("clientPasswords", "new")!.sealed)).toBe("0815");
  again.close();

  // The key turns up.
  const copy = readdirSync(folder).find((name) => name.startsWith("kavlo.db-before"))!;
  copyFileSync(join(folder, copy), join(folder, "kavlo.db"));
  writeFileSync(join(folder, "vault.key"), key);
  const found = open(folder);
  expect(found.vault.open(found.firm.get("clientPasswords", "portal")!.sealed)).toBe("4711");
  found.close();
});
