import { randomUUID } from "node:crypto";
import type { FastifyInstance } from "fastify";
import type { Desk } from "./answers";
import { areas } from "./areas";
import { type Clock, startClock } from "./clock";
import { closeToOthers } from "./dataFolder";
import { settleFirms } from "./firms";
import { buildHttp } from "./http";
import { normalEmail } from "./identifiers";
import { complianceTasks } from "./jobs/complianceTasks";
import { startDailyJobs } from "./jobs/daily";
import { newDay } from "./jobs/newDay";
import { recurringInvoices } from "./jobs/recurringInvoices";
import { Live } from "./live";
import { sendToOutbox } from "./outbox";
import type { StartSettings } from "./startSettings";
import { Store } from "./store";
import { openVault } from "./vault";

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
  const store = new Store(settings.dataFolder);
  const vault = openVault(settings.dataFolder);
  closeToOthers(settings.dataFolder);
  const live = new Live();
  const desk: Desk = {
    settings,
    store,
    clock,
    vault,
    live,
    send: sendToOutbox(settings.dataFolder, clock),
    gstDatabaseOf: () => undefined,
  };
  settleAdministrator(desk);
  settleFirms(desk);
  const http = buildHttp(desk, areas);
  live.open(http.server, desk);
  const address = await http.listen({ port: settings.port, host: "127.0.0.1" });
  const endJobs = startDailyJobs(desk, [...newDay, complianceTasks, recurringInvoices]);
  const close = async () => {
    endJobs();
    live.close();
    await http.close();
    store.close();
  };
  return { desk, http, address, close };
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
