import { once } from "node:events";
import { correct } from "./corrections";
import { readStartSettings, type StartSettings } from "./door/startSettings";
import { outboxOf } from "./mail/outbox";
import { startServer } from "./server";
import { CannotStart } from "./store/cannotStart";
import { startClock } from "./store/clock";

const says = (line: string) => process.stdout.write(`${line}\n`);
// Once the terminal is gone, nobody reads along. That is no reason to end.
for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {});

let settings: StartSettings;
try {
  settings = readStartSettings(process.env);
  const corrected = correct(settings, startClock(settings.clock), process.argv.slice(2));
  if (corrected) {
    says(corrected);
    process.exit(0);
  }
} catch (error) {
  console.error((error as Error).message);
  process.exit(1);
}

const isDemo = process.argv.includes("--demo");
const mail = isDemo && (await (await import("./demo/mail/openMailServer")).openMailServer());
if (mail) settings.mailHosts = mail.hosts;
const start = async () => {
  // Before the daily jobs see a firm that was left alone for weeks.
  if (isDemo) {
    const { renewDemoFirm } = await import("./demo/renewal");
    const left = renewDemoFirm(settings, startClock(settings.clock));
    if (left) says(left);
  }
  return startServer(settings);
};
const server = await start().catch((error) => {
  if (error.code === "EADDRINUSE")
    console.error(`Port ${settings.port} is taken, perhaps by another Kavlo. KAVLO_PORT names another one.`);
  else if (error instanceof CannotStart) console.error(error.message);
  else throw error;
  process.exit(1);
});
// From here on an end in any other way would count as a crash, after which the next start checks all that is kept.
// Whoever started this as its child may have gone before.
const ended =
  process.connected === false ||
  Promise.race(["SIGINT", "SIGTERM", "SIGHUP", "disconnect"].map((end) => once(process, end)));

if (!isDemo) says(`Kavlo's server answers at ${server.address}, for this machine alone.`);
if (!settings.mailRelay) {
  says(
    `Mails lie in ${outboxOf(settings.dataFolder)}. A mail server that KAVLO_MAIL_RELAY names would deliver them.`,
  );
}
if (!settings.platformAdministrator)
  says("Firms that sign up wait for good: KAVLO_PLATFORM_ADMINISTRATOR names who lets them in.");

if (mail) {
  const { openDemoFirm, printMessages } = await import("./demo/demoFirm");
  const { fillMailboxes } = await import("./demo/mail/fillMailboxes");
  openDemoFirm(server.desk);
  await fillMailboxes(mail.office, server.desk.clock);
  printMessages(server.desk);
}

// Whoever started this as its child learns where it answers, and takes it along when he ends.
if (process.connected) process.send?.(server.address);
await ended;
await server.close();
process.exit(0);
