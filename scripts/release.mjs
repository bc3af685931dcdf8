import "./checkNodeVersion.mjs";
import { resolve } from "node:path";
import { downloadElectron } from "./electron.mjs";
import { ensureChromium, exitWithError, installPackages, run } from "./setup.mjs";

/**
 * Returns the reason why installers can't use this URL, or undefined if they can. Without https, other people in the
 * network could read and change the data.
 * @param {string} name
 * @param {string | undefined} url
 */
export function findUrlProblem(name, url) {
  if (!url) return `Set ${name} first: the installers need it (README, "Releasing").`;
  if (!URL.canParse(url)) return `${name} isn't a valid URL: "${url}".`;
  const { protocol, hostname } = new URL(url);
  const isThisMachine = ["localhost", "127.0.0.1", "[::1]"].includes(hostname);
  if (protocol === "https:" || (protocol === "http:" && isThisMachine)) return undefined;
  return `${name} must start with https://, except for this machine: "${url}".`;
}

/**
 * Runs electron-builder, or another tool from its package.
 * @param {string} tool
 * @param {string[]} args
 */
async function runBuilderTool(tool, ...args) {
  const npxOptions = ["--yes", "--loglevel=error", "--package=electron-builder@26.18.1"];
  const { code } = await run("npx", [...npxOptions, tool, ...args]);
  if (code !== 0) throw new Error(`${tool} exited with ${code}.`);
}

/**
 * Returns electron-builder's options to sign the app for a Mac without a certificate, which it wouldn't do by default.
 * Without a certificate, macOS treats the app's own libraries as another developer's. The entitlements allow them.
 */
async function createSigningOptions() {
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
  const hasElectron = downloadElectron();
  const noInstallersMessage =
    "No installers were created, because Electron could not be downloaded. Check the network, then try again.";
  if (!hasElectron && !(process.platform === "linux" && ensureChromium())) exitWithError(noInstallersMessage);

  const { buildForNode, buildRenderer } = await import("./build.mjs");
  const targets = ["host", "reader", "writer", "bridge"];
  await Promise.all([buildRenderer(), buildForNode(hasElectron ? targets : [...targets, "standIn"])]);
  if (hasElectron)
    return runBuilderTool("electron-builder", "--publish", "never", ...(await createSigningOptions()));

  const { testPackedApp } = await import("./testPackedApp.mjs");
  await testPackedApp(runBuilderTool);
  console.log(`
The packed app was tested on the stand-in, without Electron: it starts and shows its page with the content security policy,
the preload script works, and the database's native code loads.`);
  exitWithError(noInstallersMessage);
}

if (process.argv[1] === import.meta.filename) {
  process.chdir(resolve(import.meta.dirname, ".."));
  for (const name of ["KAVLO_API_URL", "KAVLO_UPDATE_URL"]) {
    const reason = findUrlProblem(name, process.env[name]);
    if (reason) exitWithError(reason);
  }
  await release().catch(({ message }) => exitWithError(`The release failed: ${message}`));
}
