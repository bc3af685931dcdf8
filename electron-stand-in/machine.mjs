// Plain JavaScript, since the scripts that set everything up read it before any package is installed.
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const BROWSERS = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"];

/** The program that shows the pages: the one that KAVLO_CHROMIUM names, or the first on the path. */
export function findChromium() {
  const folders = (process.env.PATH ?? "").split(delimiter);
  const candidates = folders.flatMap((folder) => BROWSERS.map((name) => join(folder, name)));
  return [process.env.KAVLO_CHROMIUM, ...candidates].find((file) => file && canRun(file));
}

export const howToGetChromium =
  process.platform === "darwin"
    ? 'install Google Chrome and type export KAVLO_CHROMIUM="/Applications/Google Chrome.app/Contents/MacOS/Google Chrome"'
    : "install Google Chrome or Chromium (on Debian: apt-get install chromium), or name its program in KAVLO_CHROMIUM";

function canRun(/** @type {string} */ file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Without one Chromium runs unseen. A Mac always has one, unless DISPLAY is set and empty. */
export const hasDisplay =
  process.platform === "linux"
    ? Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)
    : process.env.DISPLAY !== "";
