import "./fitNode.mjs";
import "./endWithNpm.mjs";
import { resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { giveUp, installPackages, run } from "./setup.mjs";

/** The API server of a real firm: without the demo firm, and without the app. */
process.chdir(resolve(import.meta.dirname, ".."));
await installPackages();
// In a process of its own, since the server runs for months and needs nothing of the builder.
const { code } = await run(process.execPath, ["scripts/build.mjs", "server"]);
if (code !== 0) giveUp("The server could not be built.");
await import(pathToFileURL("dist/server/index.js").href);
