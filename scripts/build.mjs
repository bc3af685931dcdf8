import { chmod, copyFile, mkdir, writeFile } from "node:fs/promises";
import { builtinModules } from "node:module";
import { dirname, extname, resolve } from "node:path";
import { build } from "vite";

const alias = { "@": resolve("src"), "@server": resolve("server") };
const nodeModules = [...builtinModules, /^node:/];
/** Native code and Electron's own module, which can't be bundled. */
const nativeModules = ["electron", "@photostructure/sqlite"];

/** @typedef {{ entry: string, outDir: string, fileName: string, format: "cjs" | "es", external: (string | RegExp)[] }} Target */

/** @type {Record<string, Target>} */
const targets = {
  host: {
    entry: "src/main/index.ts",
    outDir: "dist/host",
    fileName: "index.cjs",
    format: "cjs",
    external: nativeModules,
  },
  // The spreadsheet workers must be single files, because the main process starts them from their source text.
  reader: {
    entry: "src/main/spreadsheetReader.ts",
    outDir: "dist/reader",
    fileName: "index.cjs",
    format: "cjs",
    external: [],
  },
  writer: {
    entry: "src/main/spreadsheetWriter.ts",
    outDir: "dist/writer",
    fileName: "index.cjs",
    format: "cjs",
    external: [],
  },
  // A sandboxed preload script must be a single file, and can only load the module "electron".
  bridge: {
    entry: "src/bridge/index.ts",
    outDir: "dist/bridge",
    fileName: "index.cjs",
    format: "cjs",
    external: ["electron"],
  },
  server: {
    entry: "server/index.ts",
    outDir: "dist/server",
    fileName: "index.js",
    format: "es",
    external: [/^[^./@]/, /^@(?!\/|server\/)/],
  },
  standIn: {
    entry: "electron-stand-in/index.ts",
    outDir: "dist/electron",
    fileName: "index.cjs",
    format: "cjs",
    external: [],
  },
};

/**
 * Builds everything that runs in Node: all targets except the renderer.
 * @param {string[]} names
 * @param {{ watch?: boolean }} options
 */
export async function buildForNode(names = Object.keys(targets), { watch = false } = {}) {
  const results = await Promise.all(
    names.map((name) => {
      const { entry, outDir, fileName, format, external } = targets[name];
      return build({
        configFile: false,
        logLevel: "warn",
        resolve: { alias, conditions: ["node"], mainFields: ["module", "main"] },
        ssr: { noExternal: true },
        define: {
          BUILT_API_URL: JSON.stringify(process.env.KAVLO_API_URL ?? "http://127.0.0.1:4600"),
          BUILT_GEOLOCATION_URL: JSON.stringify(process.env.KAVLO_GEOLOCATION_URL ?? ""),
        },
        build: {
          ssr: resolve(entry),
          outDir,
          target: "node20",
          minify: false,
          watch: watch ? {} : null,
          rolldownOptions: {
            external: [...nodeModules, ...external],
            output: {
              format,
              entryFileNames: fileName,
              chunkFileNames: `[name]${extname(fileName)}`,
              codeSplitting: !["bridge", "reader", "writer"].includes(name),
            },
          },
        },
      });
    }),
  );
  // A worker that isn't bundled. It loads its packages from node_modules.
  if (names.includes("server")) await copyFile("server/business/pdfDrawer.mjs", "dist/server/pdfDrawer.mjs");
  if (names.includes("standIn")) {
    await writeFile("dist/electron/package.json", '{ "type": "commonjs" }\n');
    // The `electron` package starts the first of these programs. On a Mac on which Electron was downloaded before, it
    // starts the second one.
    for (const [program, folderOfBundle] of [
      ["electron", "."],
      ["Electron.app/Contents/MacOS/Electron", "../../.."],
    ]) {
      const file = `dist/electron/${program}`;
      await mkdir(dirname(file), { recursive: true });
      await writeFile(file, `#!/usr/bin/env node\nrequire("${folderOfBundle}/index.cjs");\n`);
      await chmod(file, 0o755);
    }
  }
  return results;
}

export const buildRenderer = () => build({ logLevel: "warn" });

if (process.argv[1] === import.meta.filename) {
  const names = process.argv.slice(2);
  await Promise.all([
    names.length === 0 || names.includes("page") ? buildRenderer() : undefined,
    buildForNode(names.length === 0 ? undefined : names.filter((name) => name !== "page")),
  ]);
}
