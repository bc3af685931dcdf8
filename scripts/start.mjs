import "./checkNodeVersion.mjs";
import "./exitWithNpm.mjs";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { resolve } from "node:path";
import { hasDisplay } from "../electron-stand-in/machine.mjs";
import { isSandboxBlocked } from "./electron.mjs";
import { setUpApp } from "./setup.mjs";

process.chdir(resolve(import.meta.dirname, ".."));
const isDevelopment = process.argv.includes("--dev");
const usesStandIn = !(await setUpApp());

const { buildForNode, buildRenderer } = await import("./build.mjs");
const env = { ...process.env };
if (usesStandIn) env.ELECTRON_OVERRIDE_DIST_PATH = resolve("dist/electron");
/** @type {Promise<unknown>[]} */
const builds = [buildForNode(usesStandIn ? undefined : ["host", "reader", "writer", "bridge", "server"])];
if (isDevelopment) {
  const { createServer } = await import("vite");
  const server = await createServer();
  await server.listen();
  const [address] = server.resolvedUrls?.local ?? [];
  env.KAVLO_PAGE_URL = address;
  console.log(`The gallery of all components is at ${address}gallery.html`);
} else {
  builds.push(buildRenderer());
}
await Promise.all(builds);

const DATA_FOLDER = "--user-data-dir=";
const args = process.argv.slice(2).filter((arg) => arg !== "--dev" && !arg.startsWith(DATA_FOLDER));
const dataFolder = process.argv.findLast((arg) => arg.startsWith(DATA_FOLDER))?.slice(DATA_FOLDER.length);
// Not the default data folder: an installed Kavlo that uses it would be signed out, or would keep this one from starting.
// Electron needs an absolute path.
args.push(`${DATA_FOLDER}${resolve(dataFolder || ".local/app")}`);
if (!usesStandIn && !args.includes("--no-sandbox") && isSandboxBlocked()) {
  args.push("--no-sandbox");
  console.log("This system blocks Electron's sandbox, so the demo runs without it.");
}
if (usesStandIn && !hasDisplay && !args.some((arg) => arg.startsWith("--remote-debugging-port"))) {
  args.push("--remote-debugging-port=9222");
  console.log(
    "This machine has no display. To see the window, open chrome://inspect in a Chromium that can connect to 127.0.0.1:9222.",
  );
}

const server = spawn(process.execPath, ["dist/server/index.js", "--demo"], {
  // Not the default folder, which contains the real firms of `npm run server`.
  env: {
    KAVLO_PLATFORM_ADMINISTRATOR: "review@kavlo.example",
    KAVLO_DATA: resolve(".local/demo"),
    ...process.env,
  },
  stdio: ["ignore", "inherit", "inherit", "ipc"],
});
const [address] = await Promise.race([once(server, "message"), once(server, "exit")]);
// The server has already printed the reason.
if (typeof address !== "string") process.exit(1);
console.log(`
Sign in as ravi@iyerqureshi.example, the owner of the demo firm. For another staff member, replace "ravi" by their first name.
Sign in as review@kavlo.example to approve new firms.
The sign-in codes are sent as mails, which are printed here.
To try "Verify" for a new client, use the GSTIN 27AVHCA5801B1ZZ.
To try "Email", connect accounts@iyerqureshi.example with the app password "mint lamp rose kite".
`);

const app = spawn(process.execPath, ["node_modules/electron/cli.js", ".", ...args], {
  env: { ...env, KAVLO_API_URL: address },
  stdio: "inherit",
});
for (const signal of /** @type {const} */ (["SIGINT", "SIGTERM"])) {
  process.on(signal, () => {
    app.kill(signal);
    // After the first signal, Electron may ask about unsaved text, which nobody may see. The second one ends it.
    setTimeout(() => app.kill(signal), 3000);
  });
}
app.on("exit", (code) => {
  server.kill();
  process.exit(code ?? 0);
});
