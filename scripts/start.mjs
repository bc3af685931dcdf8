import "./fitNode.mjs";
import "./endWithNpm.mjs";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { resolve } from "node:path";
import { hasDisplay } from "../electron-stand-in/machine.mjs";
import { isSandboxClosed } from "./electron.mjs";
import { setUpApp } from "./setup.mjs";

process.chdir(resolve(import.meta.dirname, ".."));
const isDevelopment = process.argv.includes("--dev");
const standIn = !(await setUpApp());

const { buildForNode, buildPage } = await import("./build.mjs");
const env = { ...process.env };
if (standIn) env.ELECTRON_OVERRIDE_DIST_PATH = resolve("dist/electron");
/** @type {Promise<unknown>[]} */
const building = [buildForNode(standIn ? undefined : ["host", "reader", "writer", "bridge", "server"])];
if (isDevelopment) {
  const { createServer } = await import("vite");
  const server = await createServer();
  await server.listen();
  const [address] = server.resolvedUrls?.local ?? [];
  env.KAVLO_PAGE_URL = address;
  console.log(`All components are shown at ${address}gallery.html`);
} else {
  building.push(buildPage());
}
await Promise.all(building);

const DATA_FOLDER = "--user-data-dir=";
const args = process.argv.slice(2).filter((arg) => arg !== "--dev" && !arg.startsWith(DATA_FOLDER));
const dataFolder = process.argv.findLast((arg) => arg.startsWith(DATA_FOLDER))?.slice(DATA_FOLDER.length);
// One of its own: an installed Kavlo would be signed out, or keep this one from starting. Electron takes no relative path.
args.push(`${DATA_FOLDER}${resolve(dataFolder || ".local/app")}`);
if (!standIn && !args.includes("--no-sandbox") && isSandboxClosed()) {
  args.push("--no-sandbox");
  console.log("This system closes to Electron what its sandbox needs, so the demo runs without the sandbox.");
}
if (standIn && !hasDisplay && !args.some((arg) => arg.startsWith("--remote-debugging-port"))) {
  args.push("--remote-debugging-port=9222");
  console.log(
    "There is no display here. Open chrome://inspect in a Chromium that reaches 127.0.0.1:9222 to see the window.",
  );
}

const server = spawn(process.execPath, ["dist/server/index.js", "--demo"], {
  // A folder of its own: the one that "npm run server" takes holds a real firm.
  env: {
    KAVLO_PLATFORM_ADMINISTRATOR: "review@kavlo.example",
    KAVLO_DATA: resolve(".local/demo"),
    ...process.env,
  },
  stdio: ["ignore", "inherit", "inherit", "ipc"],
});
const [address] = await Promise.race([once(server, "message"), once(server, "exit")]);
// It has said why.
if (typeof address !== "string") process.exit(1);
console.log(`
Sign in as ravi@iyerqureshi.example, who owns the demo firm; any first name of its staff does as well.
review@kavlo.example reviews the firms that register. The codes come as mails, which are shown here.
"Verify" knows the GSTIN 27AVHCA5801B1ZZ, whose business isn't a client yet.
"Email" also connects accounts@iyerqureshi.example, with the app password "mint lamp rose kite".
`);

const app = spawn(process.execPath, ["node_modules/electron/cli.js", ".", ...args], {
  env: { ...env, KAVLO_API_URL: address },
  stdio: "inherit",
});
for (const signal of /** @type {const} */ (["SIGINT", "SIGTERM"])) {
  process.on(signal, () => {
    app.kill(signal);
    // The first lets Electron ask about what was typed, which whoever sends a signal may not see. The second ends it.
    setTimeout(() => app.kill(signal), 3000);
  });
}
app.on("exit", (code) => {
  server.kill();
  process.exit(code ?? 0);
});
