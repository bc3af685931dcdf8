import { spawnSync } from "node:child_process";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { hasDisplay } from "../electron-stand-in/machine.mjs";

const PACKAGE = "node_modules/electron";
/** Holds why the last try to fetch it failed. It lies among the packages: when they change, it goes with them. */
const FAILURE = "node_modules/.electron-failure";

/** Electron's program. It isn't among the packages that npm installs. */
function findElectron() {
  if (!existsSync(`${PACKAGE}/path.txt`)) return undefined;
  const file = `${PACKAGE}/dist/${readFileSync(`${PACKAGE}/path.txt`, "utf8")}`;
  return existsSync(file) ? file : undefined;
}

/** Fetches Electron's program unless it is there. Whether it is there now. */
export function fetchElectron() {
  if (findElectron()) return true;
  console.log("Fetching Electron …");
  const { ELECTRON_OVERRIDE_DIST_PATH: _, npm_config_https_proxy, npm_config_proxy, ...env } = process.env;
  const { status, stderr } = spawnSync(
    process.execPath,
    ["--import", "./scripts/patientFetch.mjs", `${PACKAGE}/install.js`],
    {
      env: {
        // It goes through the proxy that npm goes through, named in npm's settings or in the environment.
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
    rmSync(FAILURE, { force: true });
    return true;
  }
  writeFileSync(
    FAILURE,
    /^\w*Error(?: \[\w+\])?: (.+)$/m.exec(stderr)?.[1] ?? `its installer ended with ${status}`,
  );
  return false;
}

/** As root or without a display it ends at once on Linux. */
export const canStartElectron = process.platform !== "linux" || (process.getuid?.() !== 0 && hasDisplay);

/**
 * Why Electron can't show the app and what to do about it; nothing when it can. It is fetched first if need be: where
 * something else can show the app, only once, so that nobody waits for the same failure at every start.
 * @param {boolean} hasStandIn
 */
export function whyNoElectron(hasStandIn) {
  const failedBefore = hasStandIn && existsSync(FAILURE);
  if (!findElectron() && (failedBefore || !fetchElectron())) {
    const wayOut = hasStandIn
      ? `To try again: rm ${FAILURE}; npm start`
      : "Check the network, then try again.";
    return `Electron could not be fetched (${readFileSync(FAILURE, "utf8")}). ${wayOut}`;
  }
  const failure = tryElectron();
  return failure && `Electron doesn't start here: ${failure}.`;
}

/** Why it doesn't start: a lean Linux lacks some of the desktop's libraries. */
function tryElectron() {
  if (process.platform !== "linux") return undefined;
  const env = { ...process.env, ELECTRON_RUN_AS_NODE: "1" };
  const { status, signal, stderr, error } = spawnSync(findElectron() ?? "", ["-e", "0"], {
    env,
    encoding: "utf8",
  });
  if (status === 0) return undefined;
  const library = /shared libraries: ([^:]+)/.exec(stderr)?.[1];
  if (library) return `${library} isn't installed`;
  return error?.message || stderr.trim() || `it ended with ${signal ?? status}`;
}

/** Some Linux systems, Ubuntu among them, keep from programs what Electron's sandbox is made of. */
export function isSandboxClosed() {
  if (process.platform !== "linux") return false;
  // Ubuntu makes exceptions, which may hold for unshare but never for a program among the packages.
  const rule = "/proc/sys/kernel/apparmor_restrict_unprivileged_userns";
  if (existsSync(rule) && readFileSync(rule, "utf8").trim() === "1") return true;
  const { status, error } = spawnSync("unshare", ["-Ur", "true"], { stdio: "ignore" });
  return !error && status !== 0;
}
