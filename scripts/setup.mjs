import { spawn, spawnSync } from "node:child_process";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { CHROMIUM_INSTRUCTIONS, findChromium } from "../electron-stand-in/machine.mjs";
import { findElectronProblem, mayStartElectron } from "./electron.mjs";

/** Prints the message, which should name a solution, and exits. */
export function exitWithError(/** @type {string} */ message) {
  console.error(`\n${message}\n`);
  process.exit(1);
}

/**
 * Runs a command and returns its exit code and output. Also prints the output, unless `quiet` is set.
 * @param {string} command
 * @param {string[]} args
 * @param {{ env?: NodeJS.ProcessEnv, quiet?: boolean, signal?: AbortSignal }} options
 * @returns {Promise<{ code: number, output: string }>}
 */
export function run(command, args, { env = process.env, quiet = false, signal } = {}) {
  return new Promise((resolve) => {
    let output = "";
    // On Windows, npm and npx are scripts and need a shell. Node doesn't, and its path contains a space.
    const shell = process.platform === "win32" && command !== process.execPath;
    // Newer versions of Node show a warning if a shell gets a list of arguments.
    const [program, programArgs] = shell ? [[command, ...args].join(" "), []] : [command, args];
    const child = spawn(program, programArgs, {
      env,
      shell,
      stdio: ["ignore", "pipe", "pipe"],
      signal,
      // After SIGTERM, npm would first clean up, which may take for ever.
      killSignal: "SIGKILL",
    });
    for (const stream of [child.stdout, child.stderr]) {
      stream.on("data", (chunk) => {
        output += chunk;
        if (!quiet) process.stdout.write(chunk);
      });
    }
    child.on("error", (error) => resolve({ code: 1, output: error.message }));
    child.on("close", (code) => resolve({ code: code ?? 1, output }));
  });
}

/** A copy of the lock file from which the packages were installed. */
const INSTALLED_LOCK_FILE = "node_modules/.installed-lock.json";

/** Installs the packages if they are missing or differ from the lock file. */
export async function installPackages() {
  const lockFile = readFileSync("package-lock.json", "utf8");
  if (existsSync(INSTALLED_LOCK_FILE) && readFileSync(INSTALLED_LOCK_FILE, "utf8") === lockFile) return;
  console.log("Installing packages …");
  // Must be deleted first, in case the installation is interrupted.
  rmSync(INSTALLED_LOCK_FILE, { force: true });
  let isStopped = false;
  const controller = new AbortController();
  // After Ctrl+C, wait until npm has cleaned up, because starting again before that would fail. A second Ctrl+C stops both.
  const stop = () => {
    isStopped = true;
    console.log("\nCleaning up …");
    // While npm waits for a network that doesn't respond, it never finishes.
    setTimeout(() => controller.abort(), 5000).unref();
  };
  const slowTimer = setTimeout(
    () => console.log("Still installing. The network may be slow or offline. Press Ctrl+C to stop."),
    30_000,
  );
  process.once("SIGINT", stop);
  // With NODE_ENV=production, npm would not install the development packages, which build the app.
  const options = ["--include=dev", "--no-audit", "--no-fund", "--loglevel=error"];
  const { code, output } = await run("npm", ["ci", ...options], { quiet: true, signal: controller.signal });
  clearTimeout(slowTimer);
  process.off("SIGINT", stop);
  if (isStopped) process.exit(130);
  if (code !== 0)
    exitWithError(
      `${output}\nThe packages could not be installed. Check the network and the npm registry, then try again.`,
    );
  writeFileSync(INSTALLED_LOCK_FILE, lockFile);
}

/** Without these packages, Debian's Chromium shows American dates, and boxes instead of Tamil letters. */
const CHROMIUM_EXTRAS = ["chromium-l10n", "fonts-noto-core"];

/** Installs the packages one by one, so that an unavailable package doesn't prevent the others. */
function aptInstall(/** @type {string[]} */ packages) {
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  spawnSync("apt-get", ["update", "-qq"], { env, stdio: "ignore" });
  for (const name of packages) spawnSync("apt-get", ["install", "-y", "-qq", name], { env, stdio: "ignore" });
}

/** Returns whether Chromium is available, which the stand-in for Electron needs. As root on Debian, installs it first. */
export function ensureChromium() {
  const program = findChromium();
  if (process.getuid?.() !== 0 || !existsSync("/usr/bin/apt-get")) return Boolean(program);
  const isInstalled = (/** @type {string} */ name) => existsSync(`/var/lib/dpkg/info/${name}.list`);
  const missing = CHROMIUM_EXTRAS.filter((name) => !isInstalled(name));
  if (!program) {
    console.log("Installing Chromium …");
    aptInstall(["chromium", ...missing]);
  } else if (program === "/usr/bin/chromium" && missing.length > 0) {
    console.log("Installing Indian languages and fonts for Chromium …");
    aptInstall(missing);
  }
  return Boolean(findChromium());
}

/** Installs what `npm test` needs. The journeys run on the stand-in, which doesn't support Windows. */
export async function setUpTests() {
  await installPackages();
  if (process.platform !== "win32" && !ensureChromium())
    exitWithError(`The journeys need Chromium: ${CHROMIUM_INSTRUCTIONS}, then try again.`);
}

/** Installs what `npm start` needs. Returns true if Electron can show the app, and false if the stand-in has to. */
export async function setUpApp() {
  await installPackages();
  if (process.env.ELECTRON_OVERRIDE_DIST_PATH) return true;
  if (!mayStartElectron) {
    if (!ensureChromium())
      exitWithError(`Kavlo needs Chromium on this machine: ${CHROMIUM_INSTRUCTIONS}, then try again.`);
    return false;
  }
  const hasStandIn = process.platform !== "win32" && Boolean(findChromium());
  const problem = findElectronProblem(hasStandIn);
  if (!problem) return true;
  if (process.platform === "win32") exitWithError(problem);
  if (!hasStandIn) exitWithError(`${problem}\nOr ${CHROMIUM_INSTRUCTIONS}, then try again.`);
  console.log(`${problem}\nUntil then, a stand-in shows Kavlo in Chromium.`);
  return false;
}
