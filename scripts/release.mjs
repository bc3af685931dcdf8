import "./fitNode.mjs";
import { resolve } from "node:path";
import { fetchElectron } from "./electron.mjs";
import { giveUp, hasChromium, installPackages, run } from "./setup.mjs";

/**
 * Why installers can't carry this address, or nothing when they can: whoever sits between could read and change all
 * that passes unencrypted.
 * @param {string} name
 * @param {string | undefined} address
 */
export function whyUnfit(name, address) {
  if (!address) return `Set ${name} first: it goes into the installers (README, "Releasing").`;
  if (!URL.canParse(address)) return `${name} is no address: "${address}".`;
  const { protocol, hostname } = new URL(address);
  const isThisMachine = ["localhost", "127.0.0.1", "[::1]"].includes(hostname);
  if (protocol === "https:" || (protocol === "http:" && isThisMachine)) return undefined;
  return `${name} must begin with https:// unless it names this machine: "${address}".`;
}

/**
 * Runs the packer, or a tool that comes with it.
 * @param {string} tool
 * @param {string[]} args
 */
async function pack(tool, ...args) {
  const packer = ["--yes", "--loglevel=error", "--package=electron-builder@26.18.1"];
  const { code } = await run("npx", [...packer, tool, ...args]);
  if (code !== 0) throw new Error(`${tool} ended with ${code}.`);
}

/**
 * How the packer signs for a Mac. Left alone it signs nothing without a certificate. Then the signature names nobody,
 * and the app must be allowed to load its own libraries, which count as a stranger's.
 */
async function chooseSignature() {
  if (process.platform !== "darwin" || process.env.CSC_LINK || process.env.CSC_NAME) return [];
  const { output } = await run("security", ["find-identity", "-v"], { quiet: true });
  if (output.includes("Developer ID Application:")) return [];
  const entitlements = "resources/entitlements.unsigned.plist";
  return [
    "-c.mac.identity=-",
    `-c.mac.entitlements=${entitlements}`,
    `-c.mac.entitlementsInherit=${entitlements}`,
  ];
}

async function release() {
  await installPackages();
  const hasElectron = fetchElectron();
  const noInstallers =
    "There are no installers: Electron could not be fetched. Check the network, then try again.";
  if (!hasElectron && !(process.platform === "linux" && hasChromium())) giveUp(noInstallers);

  const { buildForNode, buildPage } = await import("./build.mjs");
  const parts = ["host", "reader", "writer", "bridge"];
  await Promise.all([buildPage(), buildForNode(hasElectron ? parts : [...parts, "standIn"])]);
  if (hasElectron) return pack("electron-builder", "--publish", "never", ...(await chooseSignature()));

  const { tryPackedApp } = await import("./packedApp.mjs");
  await tryPackedApp(pack);
  console.log(`
The packed app was tried without Electron. Taken out of its archive and started on the stand-in, the host runs, the page
stands under its policy, the bridge answers, and the database's native code loads.`);
  giveUp(noInstallers);
}

if (process.argv[1] === import.meta.filename) {
  process.chdir(resolve(import.meta.dirname, ".."));
  for (const name of ["KAVLO_API_URL", "KAVLO_UPDATE_URL"]) {
    const reason = whyUnfit(name, process.env[name]);
    if (reason) giveUp(reason);
  }
  await release().catch(({ message }) => giveUp(`The release has failed: ${message}`));
}
