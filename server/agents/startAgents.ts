import { setImmediate, setTimeout } from "node:timers/promises";
import type { ServerContext } from "@server/api/defineHandlers";
import type { DailyJob } from "@server/jobs/dailyJobs";
import { lastLogEntryNumber, readLogEntriesAfter } from "@server/store/log";
import { type PausedMailboxes, sendPendingMails } from "./sendPendingMails";
import { triggerAgentsByDate, triggerAgentsByLog } from "./triggerAgents";

const LOG_ENTRIES_PER_READ = 200;
/**
 * How long `stop()` waits for mails that are being sent. A mail that isn't finished by then is sent again after the
 * next start.
 */
const STOP_TIMEOUT_MS = 1500;
const RETRY_INTERVAL_MS = 10 * 60 * 1000;

/**
 * Follows the audit log of all firms, triggers the agents that watch for its events, and sends their mails. Entries
 * that were written just before the server stopped are read after the next start.
 */
export function startAgents(context: ServerContext) {
  const { store, clock } = context;
  const runningByFirm = new Map<string, Promise<void>>();
  const pausedMailboxes: PausedMailboxes = new Map();
  let isStopped = false;
  let isReadingLog = false;
  let lastReadEntry = store.server.get("logReaders", "agents")?.number;
  if (lastReadEntry === undefined) {
    // Agents run on this server for the first time. They ignore the entries that are already in the log.
    lastReadEntry = lastLogEntryNumber(store);
    store.server.write("logReaders", { id: "agents", number: lastReadEntry });
  }

  const logError = (error: unknown) => {
    if (!isStopped) console.error(error);
  };

  /** Sends the waiting mails of one firm, one after another. Several firms send at the same time. */
  function startSending(firmId: string): void {
    if (isStopped || runningByFirm.has(firmId)) return;
    const firm = store.firm(firmId, { id: null, now: clock.now });
    const sending = sendPendingMails(context, firm, { pausedMailboxes, isStopped: () => isStopped })
      .catch(logError)
      .finally(() => runningByFirm.delete(firmId));
    runningByFirm.set(firmId, sending);
  }

  async function readNewLogEntries(): Promise<void> {
    if (isReadingLog) return;
    isReadingLog = true;
    try {
      while (true) {
        // The request that wrote the log entry is answered first.
        await setImmediate();
        const entries = isStopped ? [] : readLogEntriesAfter(store, lastReadEntry!, LOG_ENTRIES_PER_READ);
        if (entries.length === 0) return;
        for (const firmId of triggerAgentsByLog(context, entries)) startSending(firmId);
        lastReadEntry = entries.at(-1)!.number;
      }
    } catch (error) {
      logError(error);
    } finally {
      isReadingLog = false;
    }
  }

  store.onEntry = readNewLogEntries;
  readNewLogEntries();
  function sendForAllFirms() {
    pausedMailboxes.clear();
    for (const { id } of store.server.list("firms")) startSending(id);
  }
  sendForAllFirms();
  const retryTimer = setInterval(sendForAllFirms, RETRY_INTERVAL_MS);

  /** Triggers the agents that report overdue tasks and expiring DSCs and licenses. */
  const dailyJob: DailyJob = {
    startTime: "06:00",
    completionKey: "agents",
    run: (_context, firm) => {
      triggerAgentsByDate(context, firm);
      store.afterCommit(() => startSending(firm.id));
    },
  };

  const stop = async () => {
    isStopped = true;
    clearInterval(retryTimer);
    if (runningByFirm.size > 0)
      await Promise.race([Promise.all(runningByFirm.values()), setTimeout(STOP_TIMEOUT_MS)]);
  };
  return { dailyJob, stop };
}
