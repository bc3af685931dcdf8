import { execSync, spawnSync } from "node:child_process";
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";

const folders: string[] = [];
afterEach(() => {
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true });
});

/** What Electron's installer does. The program that it brings says `says` and ends with `code`. */
const brings = (says = "", code = 0) => `
  fs.mkdirSync(__dirname + "/dist");
  fs.writeFileSync(__dirname + "/dist/electron", "#!/bin/sh\\necho '${says}' >&2; exit ${code}", { mode: 0o755 });
  fs.writeFileSync(__dirname + "/path.txt", "electron");`;
const fails = `throw new Error("no way to the server");`;

/** A checkout with its packages on another machine, where one can set up the app again and again. */
function machine({ installer = brings(), platform = "linux", user = 1000, display = ":1", chromium = true }) {
  const folder = mkdtempSync(join(tmpdir(), "kavlo-setup-"));
  folders.push(folder);
  const write = (file: string, text: string, mode?: number) =>
    writeFileSync(join(folder, file), text, { mode });
  for (const file of ["scripts", "electron-stand-in/machine.mjs"])
    cpSync(file, join(folder, file), { recursive: true });
  for (const made of ["node_modules/electron", "bin"]) mkdirSync(join(folder, made), { recursive: true });
  for (const lock of ["package-lock.json", "node_modules/.installed-lock.json"]) write(lock, "{}");
  write("node_modules/electron/install.js", `const fs = require("node:fs"); ${installer}`);
  if (chromium) write("bin/chromium", "", 0o755);
  write(
    "set-up.mjs",
    `Object.defineProperty(process, "platform", { value: "${platform}" });
     process.getuid = () => ${user};
     const { setUpApp } = await import("./scripts/setup.mjs");
     console.log("Electron shows it:", await setUpApp());`,
  );
  return (before = "") => {
    if (before) execSync(before, { cwd: folder });
    const env = { PATH: join(folder, "bin"), DISPLAY: display };
    const { stdout, stderr } = spawnSync(process.execPath, ["set-up.mjs"], {
      cwd: folder,
      encoding: "utf8",
      env,
    });
    return stdout + stderr;
  };
}

/** Here Electron's program is a shell script. */
const testPosix = test.skipIf(process.platform === "win32");

const FETCHES = "Fetching Electron";
const ELECTRON = "Electron shows it: true";
const STAND_IN = "Electron shows it: false";

testPosix("Electron is fetched once, and not where it couldn't start", () => {
  const setUp = machine({});
  expect(setUp()).toMatch(RegExp(`${FETCHES}.*${ELECTRON}`, "s"));
  expect(setUp()).toBe(`${ELECTRON}\n`);
  for (const where of [{ user: 0 }, { display: "" }]) expect(machine(where)()).toBe(`${STAND_IN}\n`);
});

testPosix("where Electron can't be had or lacks a library, the stand-in takes over and says so", () => {
  const setUp = machine({ installer: fails });
  const sentence = /no way to the server.*To try again: (rm .+); npm start/;
  expect(setUp()).toMatch(sentence);
  const again = setUp();
  expect(again).toMatch(sentence);
  expect(again).toContain(STAND_IN);
  expect(again).not.toContain(FETCHES);
  const [, remove = ""] = sentence.exec(again) ?? [];
  expect(setUp(remove)).toContain(FETCHES);

  const lean = machine({
    installer: brings("error while loading shared libraries: libnss3.so: cannot open", 127),
  });
  expect(lean()).toMatch(RegExp(`libnss3.so.*${STAND_IN}`, "s"));
});

test.each([
  [
    "a server with two addresses",
    `require("node:dns").lookup = (_host, _options, done) =>
       done(null, ["127.0.0.1", "127.0.0.2"].map((address) => ({ address, family: 4 })));
     fetch("http://mirror.kavlo.example:4599").catch(({ stack }) => { console.error(stack); process.exit(1); });`,
    "(connect ECONNREFUSED",
  ],
  ["a package that is gone", `import("gone");`, "(Cannot find package 'gone'"],
])("why Electron couldn't be fetched is said: %s", (_what, installer, reason) =>
  expect(machine({ installer })()).toContain(reason),
);

test.each([
  ["linux", /try again.*apt-get install chromium/s],
  ["darwin", /try again.*KAVLO_CHROMIUM="\/Applications\/Google Chrome.app/s],
  ["win32", /no way to the server\)\. Check the network, then try again\.\s*$/],
])(
  "with neither Electron nor Chromium each start on %s tries again and names the ways out",
  (platform, ways) => {
    const setUp = machine({ platform, installer: fails, chromium: false });
    for (const said of [setUp(), setUp()]) {
      expect(said).toContain(FETCHES);
      expect(said).toMatch(ways);
      expect(said).not.toContain("Electron shows it");
    }
  },
);
