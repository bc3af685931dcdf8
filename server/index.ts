import { once } from "node:events";
import { readStartSettings, type StartSettings } from "./api/startSettings";
import { runCorrectionCommand } from "./correctionCommands";
import { outboxFolder } from "./mail/outbox";
import { startServer } from "./server";
import { startClock } from "./store/clock";
import { StartupError } from "./store/startupErrors";

const printLine = (line: string) => process.stdout.write(`${line}\n`);
// Without this listener, writing a message after the terminal is closed would end the server.
for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {});

let settings: StartSettings;
try {
  settings = readStartSettings(process.env);
  const correctionResult = runCorrectionCommand(settings, startClock(settings.clock), process.argv.slice(2));
  if (correctionResult) {
    printLine(correctionResult);
    process.exit(0);
  }
} catch (error) {
  console.error((error as Error).message);
  process.exit(1);
}

const isDemo = process.argv.includes("--demo");
const demoMailServer = isDemo && (await (await import("./demo/mail/openMailServer")).openMailServer());
if (demoMailServer) settings.mailHosts = demoMailServer.hosts;
const start = async () => {
  // Must run before the daily jobs, which would otherwise make up for all days since the last start.
  if (isDemo) {
    const { clearOutdatedDemoFirm } = await import("./demo/clearOutdatedDemoFirm");
    const keptFirmMessage = clearOutdatedDemoFirm(settings, startClock(settings.clock));
    if (keptFirmMessage) printLine(keptFirmMessage);
  }
  return startServer(settings);
};
const server = await start().catch((error) => {
  if (error.code === "EADDRINUSE")
    console.error(
      `Port ${settings.port} is in use, perhaps by another Kavlo server. Set KAVLO_PORT to use another port.`,
    );
  else if (error instanceof StartupError) console.error(error.message);
  else throw error;
  process.exit(1);
});
// Listen for these events from now on, so that the server is closed properly. Without that, the next start would assume a
// crash and check all stored data. The parent process may have disconnected already.
const stopRequested =
  process.connected === false ||
  Promise.race(["SIGINT", "SIGTERM", "SIGHUP", "disconnect"].map((end) => once(process, end)));

if (!isDemo) printLine(`Kavlo's server runs at ${server.address}. Only this machine can connect to it.`);
if (!settings.mailRelay) {
  printLine(
    `Mails aren't sent, but stored in ${outboxFolder(settings.dataFolder)}. To send them, set KAVLO_MAIL_RELAY to a mail server.`,
  );
}
if (!settings.platformAdministrator)
  printLine(
    "New firms can't be approved yet. Set KAVLO_PLATFORM_ADMINISTRATOR to the e-mail address of the person who approves them.",
  );

if (demoMailServer) {
  const { createDemoFirm, printServerMails } = await import("./demo/demoFirm");
  const { fillMailboxes } = await import("./demo/mail/fillMailboxes");
  createDemoFirm(server.context);
  await fillMailboxes(demoMailServer.state, server.context.clock);
  printServerMails(server.context);
}

// Sends the address to the parent process, if there is one. When that process ends, the server stops too.
if (process.connected) process.send?.(server.address);
await stopRequested;
await server.close();
process.exit(0);
