import { randomUUID } from "node:crypto";
import { setImmediate } from "node:timers/promises";
import { deliverMissed } from "@server/business/messages";
import type { FastifyInstance } from "fastify";
import { startAgents } from "./agents/agents";
import { areas } from "./areas";
import { settleFirms } from "./business/firms";
import { stopUnseenTimers } from "./business/timers";
import type { Desk } from "./door/answers";
import { DailyAmounts } from "./door/dailyLimits";
import { buildHttp } from "./door/http";
import { Live } from "./door/live";
import { textOf } from "./door/pack";
import type { StartSettings } from "./door/startSettings";
import { complianceTasks } from "./jobs/complianceTasks";
import { startDailyJobs } from "./jobs/daily";
import { dailyDigest } from "./jobs/dailyDigest";
import { invoiceReminders } from "./jobs/invoiceReminders";
import { newDay } from "./jobs/newDay";
import { recurringInvoices } from "./jobs/recurringInvoices";
import { Mailboxes } from "./mail/mailboxes";
import { sendToOutbox } from "./mail/outbox";
import { sendOverRelay } from "./mail/relay";
import { SmtpSender } from "./mail/smtp";
import { inWords } from "./store/cannotStart";
import { type Clock, startClock } from "./store/clock";
import { openDataFolder } from "./store/dataFolder";
import { normalEmail } from "./store/identifiers";
import { inTurns } from "./store/turns";

/** A mail that still hangs by then fails, and whoever sends it writes that down. */
const LAST_MAILS_MS = 3000;

export interface RunningServer {
  desk: Desk;
  http: FastifyInstance;
  /** Where it answers, such as "http://127.0.0.1:4600". */
  address: string;
  close: () => Promise<void>;
}

export async function startServer(
  settings: StartSettings,
  clock: Clock = startClock(settings.clock),
): Promise<RunningServer> {
  const { store, vault, close: closeFolder } = openDataFolder(settings);
  const live = new Live(store);
  const sender = new SmtpSender();
  const desk: Desk = {
    settings,
    store,
    clock,
    vault,
    live,
    dailyAmounts: new DailyAmounts(clock),
    send: settings.mailRelay
      ? sendOverRelay(settings.mailRelay, settings, clock, sender)
      : sendToOutbox(settings, clock),
    outside: { gstDatabaseOf: () => undefined, mailboxes: new Mailboxes(settings.mailHosts, sender) },
  };
  try {
    settleAdministrator(desk);
    settleFirms(desk);
  } catch (error) {
    throw inWords(error, settings.dataFolder);
  }
  live.onSight = (firmId) => store.afterCommit(() => stopUnseenTimers(desk, firmId));
  const http = buildHttp(desk, areas);
  live.open(http.server, desk, (firm, userId) => deliverMissed(desk, firm, userId));
  const address = await http.listen({ port: settings.port, host: "127.0.0.1" });
  const agents = startAgents(desk);
  const endJobs = startDailyJobs(desk, [
    ...newDay,
    complianceTasks,
    recurringInvoices,
    dailyDigest,
    invoiceReminders,
    agents.morning,
  ]);
  // The server may end meanwhile. Should anything else go wrong, whoever asks for the list is told.
  readAhead(desk).catch(() => {});
  const close = async () => {
    endJobs();
    live.close();
    desk.outside.mailboxes.close();
    const late = setTimeout(() => sender.close(), LAST_MAILS_MS);
    await Promise.all([http.close(), agents.end()]);
    clearTimeout(late);
    sender.close();
    closeFolder();
  };
  return { desk, http, address, close };
}

/** Makes long lists ready, as far as there is memory for them: whoever asks first would wait for seconds otherwise. */
async function readAhead(desk: Desk): Promise<void> {
  const { store, clock } = desk;
  // Whoever started the server learns first where it answers.
  await setImmediate();
  for (const { id } of store.server.list("firms")) {
    for (const list of ["tasks.list", "invoices.list"] as const) {
      if (store.isHalfFull) return;
      const firm = store.firm(id, { id: null, now: clock.now });
      const { run } = areas[list] as { run: (request: object, input: object) => unknown };
      const { items } = (await run({ ...desk, firm }, {})) as { items: object[] };
      await inTurns(items, textOf);
    }
  }
}

/** The start settings alone say who reviews firms: an address that is gone from them signs in no more. */
function settleAdministrator({ store, settings }: Desk): void {
  const email = settings.platformAdministrator && normalEmail(settings.platformAdministrator);
  const { server } = store;
  for (const known of server.list("administrators")) {
    if (known.email !== email) server.forget("administrators", known.id);
  }
  if (email && !server.find("administrators", { email }))
    server.write("administrators", { id: randomUUID(), email });
}
