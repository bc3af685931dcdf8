import { spawn, spawnSync } from "node:child_process";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { findChromium, howToGetChromium } from "../electron-stand-in/machine.mjs";
import { canStartElectron, whyNoElectron } from "./electron.mjs";

/** Says in one sentence what can't work and the way out, and ends. */
export function giveUp(/** @type {string} */ sentence) {
  console.error(`\n${sentence}\n`);
  process.exit(1);
}

/**
 * Runs a command to its end and shows what it says.
 * @param {string} command
 * @param {string[]} args
 * @param {{ env?: NodeJS.ProcessEnv, quiet?: boolean, signal?: AbortSignal }} options
 * @returns {Promise<{ code: number, output: string }>}
 */
export function run(command, args, { env = process.env, quiet = false, signal } = {}) {
  return new Promise((resolve) => {
    let output = "";
    // On Windows npm and npx are scripts, which take a shell. Node's own path has a blank, which that would stumble over.
    const shell = process.platform === "win32" && command !== process.execPath;
    // A list beside a shell makes newer versions of Node warn.
    const [program, list] = shell ? [[command, ...args].join(" "), []] : [command, args];
    const child = spawn(program, list, {
      env,
      shell,
      stdio: ["ignore", "pipe", "pipe"],
      signal,
      // A milder one npm may take for a first request to clear up.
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

const INSTALLED = "node_modules/.installed-lock.json";

/** Installs the packages when they are missing or others than the lock file names. */
export async function installPackages() {
  const wanted = readFileSync("package-lock.json", "utf8");
  if (existsSync(INSTALLED) && readFileSync(INSTALLED, "utf8") === wanted) return;
  console.log("Installing packages …");
  // Gone first: stopped halfway, the packages are no longer those of the older lock file either.
  rmSync(INSTALLED, { force: true });
  let isStopped = false;
  const ending = new AbortController();
  // After Ctrl+C npm takes a while to clear up, and a start meanwhile would fail at what is left. A second one ends both.
  const stop = () => {
    isStopped = true;
    console.log("\nClearing up …");
    // It never does while it waits for a network that says nothing.
    setTimeout(() => ending.abort(), 5000).unref();
  };
  const slow = setTimeout(
    () => console.log("Still installing: the network may be slow, or silent. Ctrl+C ends it."),
    30_000,
  );
  process.once("SIGINT", stop);
  // Where NODE_ENV says "production", npm would leave out what builds the app.
  const options = ["--include=dev", "--no-audit", "--no-fund", "--loglevel=error"];
  const { code, output } = await run("npm", ["ci", ...options], { quiet: true, signal: ending.signal });
  clearTimeout(slow);
  process.off("SIGINT", stop);
  if (isStopped) process.exit(130);
  if (code !== 0)
    giveUp(
      `${output}\nThe packages could not be installed. Check the network and the npm registry, then try again.`,
    );
  writeFileSync(INSTALLED, wanted);
}

/** Without them Debian's Chromium writes dates the American way, and Tamil as boxes. */
const BESIDE_CHROMIUM = ["chromium-l10n", "fonts-noto-core"];

/** Installs these one by one: what can't be had keeps none of the others away. */
function aptInstall(/** @type {string[]} */ packages) {
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  spawnSync("apt-get", ["update", "-qq"], { env, stdio: "ignore" });
  for (const name of packages) spawnSync("apt-get", ["install", "-y", "-qq", name], { env, stdio: "ignore" });
}

/** Whether Chromium is here, in which the stand-in for Electron shows the page. On Debian root can install it. */
export function hasChromium() {
  const found = findChromium();
  if (process.getuid?.() !== 0 || !existsSync("/usr/bin/apt-get")) return Boolean(found);
  const isInstalled = (/** @type {string} */ name) => existsSync(`/var/lib/dpkg/info/${name}.list`);
  const missing = BESIDE_CHROMIUM.filter((name) => !isInstalled(name));
  if (!found) {
    console.log("Installing Chromium …");
    aptInstall(["chromium", ...missing]);
  } else if (found === "/usr/bin/chromium" && missing.length > 0) {
    console.log("Installing what Chromium needs for India's dates and scripts …");
    aptInstall(missing);
  }
  return Boolean(findChromium());
}

/** Sets up what the checks need. The journeys always drive the stand-in, which doesn't start on Windows. */
export async function setUpChecks() {
  await installPackages();
  if (process.platform !== "win32" && !hasChromium())
    giveUp(`The journeys through the app need Chromium: ${howToGetChromium}, then try again.`);
}

/** Sets up what the app needs. Whether Electron itself can show it; otherwise the stand-in does. */
export async function setUpApp() {
  await installPackages();
  if (process.env.ELECTRON_OVERRIDE_DIST_PATH) return true;
  if (!canStartElectron) {
    if (!hasChromium()) giveUp(`Kavlo needs Chromium here: ${howToGetChromium}, then try again.`);
    return false;
  }
  const hasStandIn = process.platform !== "win32" && Boolean(findChromium());
  const problem = whyNoElectron(hasStandIn);
  if (!problem) return true;
  if (process.platform === "win32") giveUp(problem);
  if (!hasStandIn) giveUp(`${problem}\nOr ${howToGetChromium}, then try again.`);
  console.log(`${problem}\nUntil then a stand-in shows Kavlo in Chromium.`);
  return false;
}
