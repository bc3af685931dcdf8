import type { ServerContext } from "@server/api/defineHandlers";
import { dayAfter, formatDay } from "@server/store/clock";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { FirmRecord } from "@server/store/tables/platform";
import { toIndianTime } from "@/rules/calendar/indianTime";

/** Automatic work that the server does once a day for each firm. */
export type DailyJob = {
  /** The time in India from which the job can run: "06:00". */
  startTime: string;
} & (
  | {
      /**
       * For jobs that send messages, so that no message is sent twice. The firm's record stores under this key on which
       * days the job was completed. The job runs in one transaction: if it fails, it can run again and sends all
       * messages.
       */
      completionKey: string;
      /**
       * `lastCompletedDay` is the last day before today on which the job was completed. If the server was off, this can
       * be several days ago.
       */
      run: (context: ServerContext, firm: UnrestrictedFirm, lastCompletedDay?: string) => undefined;
    }
  | {
      /** Without a key, the job runs again each time the server starts. */
      completionKey?: undefined;
      run: (context: ServerContext, firm: UnrestrictedFirm) => Promise<void>;
    }
);

const CHECK_INTERVAL_MS = 60_000;
/**
 * If the server's clock is wrong for a while, jobs are also completed on wrong days. If the stored days didn't include
 * today any more after the correction, today's messages would be sent again.
 */
const MAX_COMPLETED_DAYS = 14;
/** After a longer pause, the server warns that its clock may be wrong. */
const LONG_PAUSE_DAYS = 31;

const findLastDayBefore = (day: string, days: readonly string[]): string | undefined =>
  days
    .filter((other) => other < day)
    .sort()
    .at(-1);

/**
 * Only warns, because the server may really have been off for months. Then it must still create all missed invoices.
 */
function warnAfterLongPause(firms: readonly FirmRecord[], today: string): void {
  const completedDays = firms.flatMap(({ doneOn = {} }) => Object.values(doneOn).flat());
  const lastDay = findLastDayBefore(dayAfter(today), completedDays);
  if (!lastDay || dayAfter(lastDay, LONG_PAUSE_DAYS) >= today) return;
  console.error(
    `The daily jobs last ran on ${formatDay(lastDay)}, and today is ${formatDay(today)}. All missed jobs run now. If today's date is wrong, correct this machine's clock.`,
  );
}

/**
 * Runs each job every day at its start time. If the server starts later, the job runs immediately. Returns a function
 * that stops all jobs.
 */
export function startDailyJobs(context: ServerContext, jobs: readonly DailyJob[]): () => void {
  const { store, clock } = context;
  const startedOn = new Map<DailyJob, string>();
  let lastCheckedDay: string | undefined;
  let isStopped = false;
  /** Jobs run one after another, because some use the records that earlier ones have created. */
  let queue = Promise.resolve();

  async function runForFirm(firmId: string, job: DailyJob, today: string): Promise<void> {
    const firmRecord = store.server.get("firms", firmId);
    if (firmRecord?.status !== "active") return;
    const firm = store.firm(firmId, { id: null, now: clock.now });
    if (!job.completionKey) return job.run(context, firm);
    const { completionKey, run } = job;
    const completedDays = firmRecord.doneOn?.[completionKey] ?? [];
    if (completedDays.includes(today)) return;
    store.runInTransaction(() => {
      const doneOn = {
        ...firmRecord.doneOn,
        [completionKey]: [...completedDays, today].slice(-MAX_COMPLETED_DAYS),
      };
      store.server.write("firms", { ...firmRecord, doneOn });
      run(context, firm, findLastDayBefore(today, completedDays));
    });
  }

  async function runForAllFirms(job: DailyJob, firms: readonly FirmRecord[], today: string): Promise<void> {
    for (const { id } of firms) {
      if (isStopped) return;
      try {
        await runForFirm(id, job, today);
      } catch (error) {
        // The job continues with the other firms.
        if (!isStopped) console.error(error);
      }
    }
  }

  function startDueJobs(): void {
    const { day: today, time } = toIndianTime(clock.now());
    if (today !== lastCheckedDay) warnAfterLongPause(store.server.list("firms"), today);
    lastCheckedDay = today;
    for (const job of jobs) {
      if (time < job.startTime || startedOn.get(job) === today) continue;
      startedOn.set(job, today);
      const firms = store.server.list("firms");
      queue = queue.then(() => runForAllFirms(job, firms, today));
    }
  }

  startDueJobs();
  const timer = setInterval(startDueJobs, CHECK_INTERVAL_MS);
  return () => {
    isStopped = true;
    clearInterval(timer);
  };
}
