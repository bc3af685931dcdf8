import { spawn, spawnSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { findChromium } from "../electron-stand-in/machine.mjs";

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
      shell: process.platform === "win32",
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
async function installPackages() {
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

/** The stand-in for Electron shows the page in Chromium. */
function installChromium() {
  if (findChromium()) return;
  const isRootOnDebian = process.getuid?.() === 0 && existsSync("/usr/bin/apt-get");
  if (isRootOnDebian) {
    console.log("Installing Chromium …");
    const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
    spawnSync("apt-get", ["update", "-qq"], { env, stdio: "ignore" });
    spawnSync("apt-get", ["install", "-y", "-qq", "chromium"], { env, stdio: "ignore" });
  }
  if (!findChromium()) {
    giveUp(
      "No Chromium was found. Install it (on Debian: apt-get install chromium) or name its program in KAVLO_CHROMIUM.",
    );
  }
}

/** Whether Electron's own binary was fetched (npx install-electron). Otherwise the stand-in takes its place. */
export const hasElectron = () => existsSync("node_modules/electron/path.txt");

/** @param {{ standIn: boolean }} needs */
export async function setUp({ standIn }) {
  const [major] = process.versions.node.split(".").map(Number);
  if (major < 20) giveUp(`Kavlo needs Node 20 or newer; this is ${process.version}.`);
  await installPackages();
  if (standIn) installChromium();
}
