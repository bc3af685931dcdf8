import { existsSync } from "node:fs";
import { mkdir, mkdtemp, readdir, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { _electron } from "playwright";

/** Electron's switches, as the packer finds them in the binary: a mark, their version, their number, one sign for each. */
const FUSES = `dL7pKGdnNz796PbbjQWNKmHXBZaB9tsX\x01\x08${"1".repeat(8)}`;

/**
 * Packs the app around a file that only the packer takes for Electron, and starts on the stand-in what lies in the archive.
 * @param {(tool: string, ...args: string[]) => Promise<void>} pack
 */
export async function tryPackedApp(pack) {
  // Outside of the checkout, whose packages would stand in for those that the archive lacks.
  const folder = await mkdtemp(join(tmpdir(), "kavlo-release-"));
  try {
    const electronDist = join(folder, "electron");
    await mkdir(electronDist);
    await writeFile(join(electronDist, "electron"), FUSES);
    const output = join(folder, "release");
    const options = [`-c.electronDist=${electronDist}`, `-c.directories.output=${output}`];
    await pack("electron-builder", "--dir", ...options);

    const packed = (await readdir(output)).find((name) => name.endsWith("-unpacked")) ?? "";
    const resources = join(output, packed, "resources");
    const app = join(folder, "app");
    // Node can't read inside of an archive. The native code, which the packer leaves beside it, comes along.
    await pack("asar", "extract", join(resources, "app.asar"), app);
    await start(app, resources, join(folder, "data"));
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  }
}

/**
 * @param {string} app
 * @param {string} resources
 * @param {string} dataFolder
 */
async function start(app, resources, dataFolder) {
  const electron = await _electron.launch({
    executablePath: resolve("dist/electron/electron"),
    args: [app, `--user-data-dir=${dataFolder}`],
    env: {
      .../** @type {Record<string, string>} */ (process.env),
      ELECTRON_FORCE_IS_PACKAGED: "true",
      RESOURCES_FOLDER: resources,
      // Where an installed app writes that it opens at login.
      XDG_CONFIG_HOME: dataFolder,
    },
  });
  try {
    const page = await electron.firstWindow();
    await page.getByLabel("Work email").waitFor();
    await page.evaluate(() => window.api.getAppVersion());
    const runsForeignScripts = await page.evaluate(() => {
      const script = document.createElement("script");
      script.textContent = "document.title = 'foreign'";
      document.head.append(script);
      return document.title === "foreign";
    });
    if (runsForeignScripts) throw new Error("The packed page's policy isn't in force.");
    // The host opens its store at the start.
    if (!existsSync(join(dataFolder, "sync.db")))
      throw new Error("The packed database's native code doesn't load.");
  } finally {
    await electron.close();
  }
}
