import "./checkNodeVersion.mjs";
import "./exitWithNpm.mjs";
import { resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { exitWithError, installPackages, run } from "./setup.mjs";

// Starts the API server without the demo firm, and without the app.
process.chdir(resolve(import.meta.dirname, ".."));
await installPackages();
// The build runs in another process, because its memory would stay in use as long as the server runs.
const { code } = await run(process.execPath, ["scripts/build.mjs", "server"]);
if (code !== 0) exitWithError("The server could not be built.");
await import(pathToFileURL("dist/server/index.js").href);
