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

test("only the folder's owner can read its files, even if others could read the folder before", () => {
  const folder = join(root, "open");
  mkdirSync(folder, { mode: 0o755 });
  const { close } = open(folder);
  const fileNames = readdirSync(folder);
  expect(fileNames).toContain("kavlo.db");
  for (const name of [".", ...fileNames]) {
    expect([name, statSync(join(folder, name)).mode & 0o077]).toEqual([name, 0]);
  }
  close();
});

test("an older copy of kavlo.db can be put back without other files, even after the server was killed", () => {
  const folder = join(root, "copied");
  const [records, log, copy, logCopy] = ["kavlo.db", "kavlo.db-wal", "copy", "log"].map((name) =>
    join(folder, name),
  );
  const write = (ids: string[]) => {
    const { firm, close } = open(folder);
    for (const id of ids) firm.write("notes", { id, blocks: [] });
    copyFileSync(log, logCopy);
    close();
  };
  write(["asha"]);
  copyFileSync(records, copy);
  for (const wasKilled of [false, true]) {
    write(["ravi", "meera"]);
    copyFileSync(copy, records);
    if (wasKilled) copyFileSync(logCopy, log);
    const { firm, close } = open(folder);
    expect(firm.list("notes")).toEqual([{ id: "asha", blocks: [] }]);
    close();
  }
});

test("records are found by the entries of a list that had no lookup table before", () => {
  const folder = join(root, "older");
  const { firm, store, close } = open(folder);
  firm.write("conversations", { ...conversation, id: "two", memberIds: ["asha", "ravi"] });
  firm.write("conversations", { ...conversation, id: "none", memberIds: [] });
  store.prepare(`DROP TABLE "conversations.memberIds"`).run();
  close();
  const later = open(folder);
  const found = ["asha", ""].map((memberIds) => later.firm.list("conversations", { memberIds }));
  expect(found.map((records) => records.map(({ id }) => id))).toEqual([["two"], ["none"]]);
  later.close();
});

/** Damages a file like a failing disk does: its size and modification time stay the same. */
function damageFile(file: string): void {
  const { atime, mtime, ctimeMs, size } = statSync(file);
  const opened = openSync(file, "r+");
  writeSync(opened, "mould ".repeat(99), size - 4096);
  closeSync(opened);
  // Repeated until the change time differs, because the system updates it only every few milliseconds.
  do utimesSync(file, atime, mtime);
  while (statSync(file).ctimeMs === ctimeMs);
}

test("a damaged folder is reported before anything in it is changed", () => {
  const whole = join(root, "whole");
  const { firm, vault, close } = open(whole);
  // A setting's value may contain a field `sealed` too, but it must not be used to check the key.
  firm.write("settings", { id: "mark", key: "mark", userId: "asha", value: { sealed: "wax" } });
  firm.write("clientPasswords", { ...password, id: "portal", sealed: vault.encrypt("4711") });
  expect(() => open(whole)).toThrow(`is using ${whole}: port 4600, process ${process.pid}`);
  close();
  const faults: [message: string, damage: (folder: string) => void][] = [
    ["kavlo.db is missing", (folder) => rmSync(join(folder, "kavlo.db"))],
    ["is damaged", (folder) => truncateSync(join(folder, "kavlo.db"), 200_000)],
    ["is damaged", (folder) => damageFile(join(folder, "kavlo.db"))],
    [
      "isn't a database",
      (folder) => writeFileSync(join(folder, "kavlo.db"), "Dear Sir or Madam, ".repeat(99)),
    ],
    ["can't decrypt the stored passwords", (folder) => rmSync(join(folder, "vault.key"))],
    [
      "can't decrypt the stored passwords",
      (folder) => writeFileSync(join(folder, "vault.key"), "k".repeat(32)),
    ],
  ];
  for (const [index, [message, damage]] of faults.entries()) {
    const folder = join(root, String(index));
    cpSync(whole, folder, { recursive: true });
    // Opened and closed once, so that the copied database counts as cleanly closed.
    open(folder).close();
    damage(folder);
    const before = readdirSync(folder);
    expect(() => open(folder)).toThrow(message);
    expect(readdirSync(folder)).toEqual(before);
  }
});

/** Runs as another user if the tests run as root, who may read and write everything. */
function runWithoutRootRights<T>(run: () => T): T {
  if (process.getuid?.() !== 0) return run();
  process.seteuid!(65534);
  try {
    return run();
  } finally {
    process.seteuid!(0);
  }
}

test("an error message names the folder that the server can't read or write", () => {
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
    expect(() => runWithoutRootRights(() => open(folder, true))).toThrow(
      `can't read and write all files in ${folder}`,
    );
    chmodSync(folder, 0o700);
  }
  const file = join(whole, "kavlo.db");
  expect(() => open(file)).toThrow(`can't read and write all files in ${file}`);
});

test("a folder can be opened without its key: only the passwords are cleared, and a copy still contains them", () => {
  const folder = join(root, "keyless");
  const { firm, vault, close } = open(folder);
  firm.write("clientPasswords", { ...password, id: "portal", sealed: vault.encrypt("4711") });
  close();
  const key = readFileSync(join(folder, "vault.key"));
  const consoleError = vi.spyOn(console, "error").mockImplementation(() => {});
  open(folder, true).close();
  expect(readFileSync(join(folder, "vault.key"))).toEqual(key);
  expect(consoleError).not.toHaveBeenCalled();

  rmSync(join(folder, "vault.key"));
  expect(() => open(folder)).toThrow("KAVLO_WITHOUT_KEY=yes");
  const later = open(folder, true);
  expect(consoleError.mock.calls).toEqual([[expect.stringContaining("deleted 1 password that")]]);
  expect(later.firm.list("clientPasswords")).toEqual([{ ...password, id: "portal", sealed: "" }]);
  later.firm.write("clientPasswords", { ...password, id: "new", sealed: later.vault.encrypt("0815") });
  later.close();
  const again = open(folder);
  expect(again.vault.decrypt(again.firm.get("clientPasswords", "new")!.sealed)).toBe("0815");
  again.close();

  // The lost key is found again.
  const copy = readdirSync(folder).find((name) => name.startsWith("kavlo.db-before"))!;
  copyFileSync(join(folder, copy), join(folder, "kavlo.db"));
  writeFileSync(join(folder, "vault.key"), key);
  const found = open(folder);
  expect(found.vault.decrypt(found.firm.get("clientPasswords", "portal")!.sealed)).toBe("4711");
  found.close();
});
