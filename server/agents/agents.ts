import { setImmediate, setTimeout } from "node:timers/promises";
import type { ServerContext } from "@server/api/defineHandlers";
import type { DailyJob } from "@server/jobs/dailyJobs";
import { lastLogEntryNumber, readLogEntriesAfter } from "@server/store/log";
import { raiseByDate, raiseLogged } from "./events";
import { type ClosedMailboxes, sendFirings } from "./sending";

const READS_AT_ONCE = 200;
/** A mail that is on its way while the server ends would go out once more after the next start. */
const LAST_MAIL_MS = 1500;
const TRY_AGAIN_MS = 10 * 60 * 1000;

/**
 * Follows the log of all firms, and sends what their agents have to say to it. No handler has to remember them, and what
 * happened just before the server was stopped is read after the next start.
 */
export function startAgents(context: ServerContext) {
  const { store, clock } = context;
  const sending = new Map<string, Promise<void>>();
  const closed: ClosedMailboxes = new Map();
  let isEnded = false;
  let isReading = false;
  let place = store.server.get("logReaders", "agents")?.number;
  if (place === undefined) {
    // The log of an older server is no news.
    place = lastLogEntryNumber(store);
    store.server.write("logReaders", { id: "agents", number: place });
  }

  const report = (error: unknown) => {
    if (!isEnded) console.error(error);
  };

  /** Sends what is waiting in a firm, one mail after another. Firms don't wait for each other. */
  function send(firmId: string): void {
    if (isEnded || sending.has(firmId)) return;
    const firm = store.firm(firmId, { id: null, now: clock.now });
    const work = sendFirings(context, firm, { closed, isEnded: () => isEnded })
      .catch(report)
      .finally(() => sending.delete(firmId));
    sending.set(firmId, work);
  }

  async function read(): Promise<void> {
    if (isReading) return;
    isReading = true;
    try {
      while (true) {
        // Whoever has changed something gets his answer first.
        await setImmediate();
        const entries = isEnded ? [] : readLogEntriesAfter(store, place!, READS_AT_ONCE);
        if (entries.length === 0) return;
        for (const firmId of raiseLogged(context, entries)) send(firmId);
        place = entries.at(-1)!.number;
      }
    } catch (error) {
      report(error);
    } finally {
      isReading = false;
    }
  }

  store.onEntry = read;
  read();
  function sendAll() {
    closed.clear();
    for (const { id } of store.server.list("firms")) send(id);
  }
  sendAll();
  const later = setInterval(sendAll, TRY_AGAIN_MS);

  /** Looks for what follows from the day alone. */
  const morning: DailyJob = {
    startTime: "06:00",
    completionKey: "agents",
    run: (_context, firm) => {
      raiseByDate(context, firm);
      store.afterCommit(() => send(firm.id));
    },
  };

  const end = async () => {
    isEnded = true;
    clearInterval(later);
    if (sending.size > 0) await Promise.race([Promise.all(sending.values()), setTimeout(LAST_MAIL_MS)]);
  };
  return { morning, end };
}
