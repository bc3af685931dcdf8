import { execSync, spawnSync } from "node:child_process";
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";

const folders: string[] = [];
afterEach(() => {
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true });
});

/** An installer that creates a fake Electron program, which prints `output` and exits with `code`. */
const createInstaller = (output = "", code = 0) => `
  fs.mkdirSync(__dirname + "/dist");
  fs.writeFileSync(__dirname + "/dist/electron", "#!/bin/sh\\necho '${output}' >&2; exit ${code}", { mode: 0o755 });
  fs.writeFileSync(__dirname + "/path.txt", "electron");`;
const FAILING_INSTALLER = `throw new Error("server unreachable");`;

/** Simulates a machine with installed packages. Returns a function that runs the app's setup there and returns the output. */
function createMachine({
  installer = createInstaller(),
  platform = "linux",
  user = 1000,
  display = ":1",
  chromium = true,
}) {
  const folder = mkdtempSync(join(tmpdir(), "kavlo-setup-"));
  folders.push(folder);
  const write = (file: string, text: string, mode?: number) =>
    writeFileSync(join(folder, file), text, { mode });
  for (const file of ["scripts", "electron-stand-in/machine.mjs"])
    cpSync(file, join(folder, file), { recursive: true });
  for (const subfolder of ["node_modules/electron", "bin"])
    mkdirSync(join(folder, subfolder), { recursive: true });
  for (const lockFile of ["package-lock.json", "node_modules/.installed-lock.json"]) write(lockFile, "{}");
  write("node_modules/electron/install.js", `const fs = require("node:fs"); ${installer}`);
  if (chromium) write("bin/chromium", "", 0o755);
  write(
    "set-up.mjs",
    `Object.defineProperty(process, "platform", { value: "${platform}" });
     process.getuid = () => ${user};
     const { setUpApp } = await import("./scripts/setup.mjs");
     console.log("Uses Electron:", await setUpApp());`,
  );
  return (commandBefore = "") => {
    if (commandBefore) execSync(commandBefore, { cwd: folder });
    const env = { PATH: join(folder, "bin"), DISPLAY: display };
    const { stdout, stderr } = spawnSync(process.execPath, ["set-up.mjs"], {
      cwd: folder,
      encoding: "utf8",
      env,
    });
    return stdout + stderr;
  };
}

/** The fake Electron program is a shell script, which Windows can't run. */
const testPosix = test.skipIf(process.platform === "win32");

const DOWNLOADS = "Downloading Electron";
const USES_ELECTRON = "Uses Electron: true";
const USES_STAND_IN = "Uses Electron: false";

testPosix("Electron is downloaded once, and never as root or without a display", () => {
  const setUp = createMachine({});
  expect(setUp()).toMatch(RegExp(`${DOWNLOADS}.*${USES_ELECTRON}`, "s"));
  expect(setUp()).toBe(`${USES_ELECTRON}\n`);
  for (const options of [{ user: 0 }, { display: "" }])
    expect(createMachine(options)()).toBe(`${USES_STAND_IN}\n`);
});

testPosix("the stand-in is used if Electron can't be downloaded or a library is missing", () => {
  const setUp = createMachine({ installer: FAILING_INSTALLER });
  const message = /server unreachable.*To try again: (rm .+); npm start/;
  expect(setUp()).toMatch(message);
  const secondOutput = setUp();
  expect(secondOutput).toMatch(message);
  expect(secondOutput).toContain(USES_STAND_IN);
  expect(secondOutput).not.toContain(DOWNLOADS);
  const [, removeCommand = ""] = message.exec(secondOutput) ?? [];
  expect(setUp(removeCommand)).toContain(DOWNLOADS);

  const setUpWithoutLibrary = createMachine({
    installer: createInstaller("error while loading shared libraries: libnss3.so: cannot open", 127),
  });
  expect(setUpWithoutLibrary()).toMatch(RegExp(`libnss3.so.*${USES_STAND_IN}`, "s"));
});

test.each([
  [
    "a server with two addresses",
    `require("node:dns").lookup = (_host, _options, done) =>
       done(null, ["127.0.0.1", "127.0.0.2"].map((address) => ({ address, family: 4 })));
     fetch("http://mirror.kavlo.example:4599").catch(({ stack }) => { console.error(stack); process.exit(1); });`,
    "(connect ECONNREFUSED",
  ],
  ["a missing package", `import("missing");`, "(Cannot find package 'missing'"],
])("the reason for a failed download is shown: %s", (_cause, installer, reason) =>
  expect(createMachine({ installer })()).toContain(reason),
);

test.each([
  ["linux", /try again.*apt-get install chromium/s],
  ["darwin", /try again.*KAVLO_CHROMIUM="\/Applications\/Google Chrome.app/s],
  ["win32", /server unreachable\)\. Check the network, then try again\.\s*$/],
])(
  "without Electron and Chromium, each start on %s tries again and shows solutions",
  (platform, solutions) => {
    const setUp = createMachine({ platform, installer: FAILING_INSTALLER, chromium: false });
    for (const output of [setUp(), setUp()]) {
      expect(output).toContain(DOWNLOADS);
      expect(output).toMatch(solutions);
      expect(output).not.toContain("Uses Electron");
    }
  },
);
