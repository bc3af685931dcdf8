import { existsSync } from "node:fs";
import { mkdir, rm, writeFile } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { app } from "electron";
import { handle } from "./handle";

/** Linux has no setting for it, but starts whatever stands in this folder. */
const autostartFile = () =>
  join(process.env.XDG_CONFIG_HOME || join(homedir(), ".config"), "autostart", "kavlo.desktop");

const autostartEntry = () => {
  // An AppImage is unpacked anew at each start: only its own file stays where it is.
  const program = process.env.APPIMAGE ?? process.execPath;
  // Quoted for the command line, then once more for the file.
  const quoted = program
    .replace(/["`$\\]/g, "\\$&")
    .replaceAll("\\", "\\\\")
    .replaceAll("%", "%%");
  return `[Desktop Entry]\nType=Application\nName=${app.getName()}\nExec="${quoted}"\n`;
};

const getOpenAtLogin = (): boolean =>
  process.platform === "linux" ? existsSync(autostartFile()) : app.getLoginItemSettings().openAtLogin;

async function setOpenAtLogin(enabled: boolean): Promise<void> {
  if (process.platform !== "linux") {
    app.setLoginItemSettings({ openAtLogin: enabled });
  } else if (enabled) {
    await mkdir(join(autostartFile(), ".."), { recursive: true });
    await writeFile(autostartFile(), autostartEntry());
  } else {
    await rm(autostartFile(), { force: true });
  }
}

/** Once for each installation. Whoever switches it off later keeps it off. */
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
  handle("app:getVersion", () => app.getVersion());
  handle("app:getOpenAtLogin", getOpenAtLogin, false);
  handle(
    "app:setOpenAtLogin",
    async (enabled) => {
      if (typeof enabled === "boolean") await setOpenAtLogin(enabled);
      return getOpenAtLogin();
    },
    false,
  );
}
