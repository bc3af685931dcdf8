import { spawnSync } from "node:child_process";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { hasDisplay } from "../electron-stand-in/machine.mjs";

const PACKAGE = "node_modules/electron";
/** Contains the reason why the last download failed. Reinstalling the packages deletes this file. */
const FAILURE_FILE = "node_modules/.electron-failure";

/** Returns the path of Electron's program, which npm doesn't install with the package. */
function findElectron() {
  if (!existsSync(`${PACKAGE}/path.txt`)) return undefined;
  const file = `${PACKAGE}/dist/${readFileSync(`${PACKAGE}/path.txt`, "utf8")}`;
  return existsSync(file) ? file : undefined;
}

/** Downloads Electron's program if it is missing. Returns whether it is available. */
export function downloadElectron() {
  if (findElectron()) return true;
  console.log("Downloading Electron …");
  const { ELECTRON_OVERRIDE_DIST_PATH: _, npm_config_https_proxy, npm_config_proxy, ...env } = process.env;
  const { status, stderr } = spawnSync(
    process.execPath,
    ["--import", "./scripts/fetchWithTimeout.mjs", `${PACKAGE}/install.js`],
    {
      env: {
        // Uses npm's proxy, from npm's settings or from the environment.
        ELECTRON_GET_USE_PROXY: "1",
        HTTPS_PROXY: npm_config_https_proxy || npm_config_proxy,
        ELECTRON_GET_NO_PROGRESS: "1",
        ...env,
      },
      stdio: ["ignore", "inherit", "pipe"],
      encoding: "utf8",
    },
  );
  if (status === 0 && findElectron()) {
    rmSync(FAILURE_FILE, { force: true });
    return true;
  }
  writeFileSync(
    FAILURE_FILE,
    /^\w*Error(?: \[\w+\])?: (.+)$/m.exec(stderr)?.[1] ?? `its installer exited with ${status}`,
  );
  return false;
}

/** On Linux, Electron can't start as root or without a display. */
export const mayStartElectron = process.platform !== "linux" || (process.getuid?.() !== 0 && hasDisplay);

/**
 * Returns the reason why Electron can't show the app, with a solution, or undefined if it can. Downloads Electron if it
 * is missing. If the stand-in can replace it, a failed download isn't repeated, because every start would take longer.
 * @param {boolean} hasStandIn
 */
export function findElectronProblem(hasStandIn) {
  const failedBefore = hasStandIn && existsSync(FAILURE_FILE);
  if (!findElectron() && (failedBefore || !downloadElectron())) {
    const solution = hasStandIn
      ? `To try again: rm ${FAILURE_FILE}; npm start`
      : "Check the network, then try again.";
    return `Electron could not be downloaded (${readFileSync(FAILURE_FILE, "utf8")}). ${solution}`;
  }
  const problem = findStartProblem();
  return problem && `Electron can't start: ${problem}.`;
}

/** Returns the reason why Electron can't start: on a Linux server, some desktop libraries may be missing. */
function findStartProblem() {
  if (process.platform !== "linux") return undefined;
  const env = { ...process.env, ELECTRON_RUN_AS_NODE: "1" };
  const { status, signal, stderr, error } = spawnSync(findElectron() ?? "", ["-e", "0"], {
    env,
    encoding: "utf8",
  });
  if (status === 0) return undefined;
  const library = /shared libraries: ([^:]+)/.exec(stderr)?.[1];
  if (library) return `${library} isn't installed`;
  return error?.message || stderr.trim() || `it exited with ${signal ?? status}`;
}

/** Some Linux systems, such as Ubuntu, don't let programs create the namespaces that Electron's sandbox needs. */
export function isSandboxBlocked() {
  if (process.platform !== "linux") return false;
  // Ubuntu may allow namespaces for `unshare`, which is tried below, but not for a program in node_modules.
  const restrictionFile = "/proc/sys/kernel/apparmor_restrict_unprivileged_userns";
  if (existsSync(restrictionFile) && readFileSync(restrictionFile, "utf8").trim() === "1") return true;
  const { status, error } = spawnSync("unshare", ["-Ur", "true"], { stdio: "ignore" });
  return !error && status !== 0;
}
