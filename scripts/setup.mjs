import { spawn, spawnSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { findChromium, howToGetChromium } from "../electron-stand-in/machine.mjs";
import { mayElectronStart, whyNoElectron } from "./electron.mjs";

/** Says in one sentence what can't work and the way out, and ends. */
export function giveUp(/** @type {string} */ sentence) {
  console.error(`\n${sentence}\n`);
  process.exit(1);
}

/**
 * Runs a command to its end and shows what it says.
 * @param {string} command
 * @param {string[]} args
 * @param {{ env?: NodeJS.ProcessEnv, quiet?: boolean }} options
 * @returns {Promise<{ code: number, output: string }>}
 */
export function run(command, args, { env = process.env, quiet = false } = {}) {
  return new Promise((resolve) => {
    let output = "";
    const child = spawn(command, args, {
      env,
      // There npm and npx are scripts. Node's own path has a blank, which a shell would stumble over.
      shell: process.platform === "win32" && command !== process.execPath,
      stdio: ["ignore", "pipe", "pipe"],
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
  const { code, output } = await run("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"], {
    quiet: true,
  });
  if (code !== 0)
    giveUp(
      `${output}\nThe packages could not be installed. Check the network and the npm registry, then try again.`,
    );
  writeFileSync(INSTALLED, wanted);
}

/** Whether Chromium is here, in which the stand-in for Electron shows the page. On Debian root can install it. */
export function hasChromium() {
  if (findChromium()) return true;
  if (process.getuid?.() !== 0 || !existsSync("/usr/bin/apt-get")) return false;
  console.log("Installing Chromium …");
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  spawnSync("apt-get", ["update", "-qq"], { env, stdio: "ignore" });
  spawnSync("apt-get", ["install", "-y", "-qq", "chromium"], { env, stdio: "ignore" });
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
  if (!mayElectronStart) {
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
