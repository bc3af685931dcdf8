import { existsSync } from "node:fs";
import { mkdir, mkdtemp, readdir, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { _electron } from "playwright";

/**
 * Electron's binary contains switches called fuses, which electron-builder looks for and changes. Their format: a marker, a
 * version, the number of fuses, and a character for each.
 */
const FUSES = `dL7pKGdnNz796PbbjQWNKmHXBZaB9tsX\x01\x08${"1".repeat(8)}`;

/**
 * Packs the app with a fake Electron binary, and starts the packed files on the stand-in.
 * @param {(tool: string, ...args: string[]) => Promise<void>} runBuilderTool
 */
export async function testPackedApp(runBuilderTool) {
  // Must be outside the project. Otherwise Node would find missing packages in the project's node_modules.
  const folder = await mkdtemp(join(tmpdir(), "kavlo-release-"));
  try {
    const electronDist = join(folder, "electron");
    await mkdir(electronDist);
    await writeFile(join(electronDist, "electron"), FUSES);
    const output = join(folder, "release");
    const options = [`-c.electronDist=${electronDist}`, `-c.directories.output=${output}`];
    await runBuilderTool("electron-builder", "--dir", ...options);

    const packed = (await readdir(output)).find((name) => name.endsWith("-unpacked")) ?? "";
    const resources = join(output, packed, "resources");
    const app = join(folder, "app");
    // Node can't run files inside an archive. This also extracts the native code, which is stored beside it.
    await runBuilderTool("asar", "extract", join(resources, "app.asar"), app);
    await startPackedApp(app, resources, join(folder, "data"));
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  }
}

/**
 * @param {string} app
 * @param {string} resources
 * @param {string} dataFolder
 */
async function startPackedApp(app, resources, dataFolder) {
  const electron = await _electron.launch({
    executablePath: resolve("dist/electron/electron"),
    args: [app, `--user-data-dir=${dataFolder}`],
    env: {
      .../** @type {Record<string, string>} */ (process.env),
      ELECTRON_FORCE_IS_PACKAGED: "true",
      RESOURCES_FOLDER: resources,
      // An installed app writes its autostart entry into this folder.
      XDG_CONFIG_HOME: dataFolder,
    },
  });
  try {
    const page = await electron.firstWindow();
    await page.getByLabel("Work email").waitFor();
    await page.evaluate(() => window.api.getAppVersion());
    const runsInlineScripts = await page.evaluate(() => {
      const script = document.createElement("script");
      script.textContent = "document.title = 'foreign'";
      document.head.append(script);
      return document.title === "foreign";
    });
    if (runsInlineScripts) throw new Error("The packed page has no content security policy.");
    // The main process creates this database when it starts.
    if (!existsSync(join(dataFolder, "sync.db")))
      throw new Error("The database's native code doesn't load in the packed app.");
  } finally {
    await electron.close();
  }
}
