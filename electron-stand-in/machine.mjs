// In JavaScript, because the setup scripts import this file before any package is installed.
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const BROWSERS = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"];

/** Returns the path of Chromium: from KAVLO_CHROMIUM, or the first one in PATH. */
export function findChromium() {
  const folders = (process.env.PATH ?? "").split(delimiter);
  const candidates = folders.flatMap((folder) => BROWSERS.map((name) => join(folder, name)));
  return [process.env.KAVLO_CHROMIUM, ...candidates].find((file) => file && canRun(file));
}

export const CHROMIUM_INSTRUCTIONS =
  process.platform === "darwin"
    ? 'install Google Chrome and type export KAVLO_CHROMIUM="/Applications/Google Chrome.app/Contents/MacOS/Google Chrome"'
    : "install Google Chrome or Chromium (on Debian: apt-get install chromium), or set KAVLO_CHROMIUM to the path of its program";

function canRun(/** @type {string} */ file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Without a display, Chromium runs headless. A Mac always has a display. For tests, an empty DISPLAY hides it. */
export const hasDisplay =
  process.platform === "linux"
    ? Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)
    : process.env.DISPLAY !== "";
