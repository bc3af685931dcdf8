import { randomUUID } from "node:crypto";
import { setImmediate } from "node:timers/promises";
import { markMissedMessagesDelivered } from "@server/business/messages";
import type { FastifyInstance } from "fastify";
import { startAgents } from "./agents/startAgents";
import { serializeItem } from "./api/compressReply";
import { DailyAmounts } from "./api/dailyLimits";
import type { ServerContext } from "./api/defineHandlers";
import { createHttpServer } from "./api/httpServer";
import { LiveEvents } from "./api/liveEvents";
import type { StartSettings } from "./api/startSettings";
import { upgradeFirms } from "./business/firms";
import { stopTimersOfHiddenTasks } from "./business/timers";
import { handlers } from "./handlers";
import { complianceTasks } from "./jobs/complianceTasks";
import { dailyDigest } from "./jobs/dailyDigest";
import { startDailyJobs } from "./jobs/dailyJobs";
import { dailyRefreshes } from "./jobs/dailyRefreshes";
import { invoiceReminders } from "./jobs/invoiceReminders";
import { recurringInvoices } from "./jobs/recurringInvoices";
import { Mailboxes } from "./mail/mailboxes";
import { createOutboxSender } from "./mail/outbox";
import { createRelaySender } from "./mail/relay";
import { SmtpSender } from "./mail/smtp";
import { type Clock, startClock } from "./store/clock";
import { openDataFolder } from "./store/dataFolder";
import { normalizeEmail } from "./store/identifiers";
import { mapInSlices } from "./store/mapInSlices";
import { toStartupError } from "./store/startupErrors";

/** When the server stops, mails that take longer than this fail. Their senders record the failure. */
const SHUTDOWN_MAIL_TIMEOUT_MS = 1500;

export interface RunningServer {
  context: ServerContext;
  http: FastifyInstance;
  /** Such as "http://127.0.0.1:4600". */
  address: string;
  close: () => Promise<void>;
}

export async function startServer(
  settings: StartSettings,
  clock: Clock = startClock(settings.clock),
): Promise<RunningServer> {
  const { store, vault, close: closeFolder } = openDataFolder(settings);
  const live = new LiveEvents(store);
  const sender = new SmtpSender();
  const context: ServerContext = {
    settings,
    store,
    clock,
    vault,
    live,
    dailyAmounts: new DailyAmounts(clock),
    sendServerMail: settings.mailRelay
      ? createRelaySender(settings.mailRelay, settings, clock, sender)
      : createOutboxSender(settings, clock),
    externalServices: {
      getGstDatabase: () => undefined,
      mailboxes: new Mailboxes(settings.mailHosts, sender),
    },
  };
  try {
    updatePlatformAdministrator(context);
    upgradeFirms(context);
  } catch (error) {
    throw toStartupError(error, settings.dataFolder);
  }
  live.onVisibilityChange = (firmId) => store.afterCommit(() => stopTimersOfHiddenTasks(context, firmId));
  const http = createHttpServer(context, handlers);
  live.acceptConnections(http.server, context, (firm, userId) =>
    markMissedMessagesDelivered(context, firm, userId),
  );
  const address = await http.listen({ port: settings.port, host: "127.0.0.1" });
  const agents = startAgents(context);
  const stopDailyJobs = startDailyJobs(context, [
    ...dailyRefreshes,
    complianceTasks,
    recurringInvoices,
    dailyDigest,
    invoiceReminders,
    agents.dailyJob,
  ]);
  // Errors are ignored: the server may have been stopped, and any other error occurs again when a user opens the list.
  preloadLongLists(context).catch(() => {});
  const close = async () => {
    stopDailyJobs();
    live.close();
    context.externalServices.mailboxes.close();
    const mailTimeout = setTimeout(() => sender.close(), SHUTDOWN_MAIL_TIMEOUT_MS);
    await Promise.all([http.close(), agents.stop()]);
    clearTimeout(mailTimeout);
    sender.close();
    closeFolder();
  };
  return { context, http, address, close };
}

/**
 * Reads and serializes long lists in advance, while there is enough memory. Otherwise the first user who opens them
 * would wait for seconds.
 */
async function preloadLongLists(context: ServerContext): Promise<void> {
  const { store, clock } = context;
  // Lets `startServer` return the address first.
  await setImmediate();
  for (const { id } of store.server.list("firms")) {
    for (const list of ["tasks.list", "invoices.list"] as const) {
      if (store.isCacheHalfFull) return;
      const firm = store.firm(id, { id: null, now: clock.now });
      const { run } = handlers[list] as { run: (request: object, input: object) => unknown };
      const { items } = (await run({ ...context, firm }, {})) as { items: object[] };
      await mapInSlices(items, serializeItem);
    }
  }
}

/** Makes the address from the start settings the only platform administrator. Any other one can't sign in any more. */
function updatePlatformAdministrator({ store, settings }: ServerContext): void {
  const email = settings.platformAdministrator && normalizeEmail(settings.platformAdministrator);
  const { server } = store;
  for (const administrator of server.list("administrators")) {
    if (administrator.email !== email) server.deletePermanently("administrators", administrator.id);
  }
  if (email && !server.find("administrators", { email }))
    server.write("administrators", { id: randomUUID(), email });
}
