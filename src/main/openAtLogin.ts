import { existsSync } from "node:fs";
import { mkdir, rm, writeFile } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { app } from "electron";
import { handleRequest } from "./handleRequest";

/** Linux has no setting for opening apps at login, but starts those with a .desktop file in this folder. */
const getAutostartPath = () =>
  join(process.env.XDG_CONFIG_HOME || join(homedir(), ".config"), "autostart", "kavlo.desktop");

const createAutostartFileContent = () => {
  // An AppImage is unpacked into a new folder at each start, so only the AppImage's own path stays valid.
  const program = process.env.APPIMAGE ?? process.execPath;
  // Escaped first for the command line, then for the .desktop file.
  const quoted = program
    .replace(/["`$\\]/g, "\\$&")
    .replaceAll("\\", "\\\\")
    .replaceAll("%", "%%");
  return `[Desktop Entry]\nType=Application\nName=${app.getName()}\nExec="${quoted}"\n`;
};

const getOpenAtLogin = (): boolean =>
  process.platform === "linux" ? existsSync(getAutostartPath()) : app.getLoginItemSettings().openAtLogin;

async function setOpenAtLogin(enabled: boolean): Promise<void> {
  if (process.platform !== "linux") {
    app.setLoginItemSettings({ openAtLogin: enabled });
  } else if (enabled) {
    await mkdir(join(getAutostartPath(), ".."), { recursive: true });
    await writeFile(getAutostartPath(), createAutostartFileContent());
  } else {
    await rm(getAutostartPath(), { force: true });
  }
}

/** Runs once per installation, so that the app doesn't undo the user's choice. */
export async function enableOpenAtLoginOnFirstRun(): Promise<void> {
  const marker = join(app.getPath("userData"), "open-at-login-initialized");
  if (!app.isPackaged || existsSync(marker)) return;
  try {
    await setOpenAtLogin(true);
    await writeFile(marker, new Date().toISOString());
  } catch {
    // The next start tries again.
  }
}

export function registerAppIpc(): void {
  handleRequest("app:getVersion", () => app.getVersion());
  handleRequest("app:getOpenAtLogin", getOpenAtLogin, false);
  handleRequest(
    "app:setOpenAtLogin",
    async (enabled) => {
      if (typeof enabled === "boolean") await setOpenAtLogin(enabled);
      return getOpenAtLogin();
    },
    false,
  );
}
