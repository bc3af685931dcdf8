import type { ServerContext } from "@server/api/defineHandlers";
import { dayAfter, formatDay } from "@server/store/clock";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { FirmRecord } from "@server/store/tables/platform";
import { inIndia } from "@/rules/calendar/indianTime";

/** What the server does by itself for each firm, once a day. */
export type DailyJob = {
  /** The time in India from which on it is done: "06:00". */
  at: string;
} & (
  | {
      /**
       * The name under which a firm remembers that it was done that day: what tells people something isn't told twice.
       * It happens as a whole, so that everybody is told, even if the server is killed in the middle.
       */
      onceAs: string;
      /** `before` is the last day before this one on which it was done: the server may have been off since. */
      run: (context: ServerContext, firm: UnrestrictedFirm, before?: string) => undefined;
    }
  | {
      /** After a restart it is done again that day. */
      onceAs?: undefined;
      run: (context: ServerContext, firm: UnrestrictedFirm) => Promise<void>;
    }
);

const LOOKS_EACH_MS = 60_000;
/** Enough to know today once more after a clock was wrong for some days. */
const DAYS_REMEMBERED = 14;
/** After more days the clock may be wrong. */
const LONG_DAYS = 31;

/** The last of some days that lies before another. */
const lastBefore = (day: string, days: readonly string[]): string | undefined =>
  days
    .filter((other) => other < day)
    .sort()
    .at(-1);

/** It does what was missed all the same: a server that was off for months looks alike, and owes all of its invoices. */
function sayIfLongAgo(firms: readonly FirmRecord[], day: string): void {
  const days = firms.flatMap(({ doneOn = {} }) => Object.values(doneOn).flat());
  const last = lastBefore(dayAfter(day), days);
  if (!last || dayAfter(last, LONG_DAYS) >= day) return;
  console.error(
    `The daily work was last done on ${formatDay(last)}, and today is ${formatDay(day)}. All that was missed is done now. If today is another day, correct this machine's clock.`,
  );
}

/** Does each job at its hour, or at once when the server starts later. Answers how to end them. */
export function startDailyJobs(context: ServerContext, jobs: readonly DailyJob[]): () => void {
  const { store, clock } = context;
  const doneOn = new Map<DailyJob, string>();
  let lookedOn: string | undefined;
  let isEnded = false;
  /** One follows the other, since some go on with what those before have made. */
  let running = Promise.resolve();

  async function doFor(firmId: string, job: DailyJob, day: string): Promise<void> {
    const known = store.server.get("firms", firmId);
    if (known?.status !== "active") return;
    const firm = store.firm(firmId, { id: null, now: clock.now });
    if (!job.onceAs) return job.run(context, firm);
    const { onceAs, run } = job;
    const days = known.doneOn?.[onceAs] ?? [];
    if (days.includes(day)) return;
    store.runInTransaction(() => {
      const doneOn = { ...known.doneOn, [onceAs]: [...days, day].slice(-DAYS_REMEMBERED) };
      store.server.write("firms", { ...known, doneOn });
      run(context, firm, lastBefore(day, days));
    });
  }

  async function doForAll(job: DailyJob, firms: readonly FirmRecord[], day: string): Promise<void> {
    for (const { id } of firms) {
      if (isEnded) return;
      try {
        await doFor(id, job, day);
      } catch (error) {
        // One firm's trouble keeps nobody else waiting.
        if (!isEnded) console.error(error);
      }
    }
  }

  function look(): void {
    const { day, time } = inIndia(clock.now());
    if (day !== lookedOn) sayIfLongAgo(store.server.list("firms"), day);
    lookedOn = day;
    for (const job of jobs) {
      if (time < job.at || doneOn.get(job) === day) continue;
      doneOn.set(job, day);
      const firms = store.server.list("firms");
      running = running.then(() => doForAll(job, firms, day));
    }
  }

  look();
  const timer = setInterval(look, LOOKS_EACH_MS);
  return () => {
    isEnded = true;
    clearInterval(timer);
  };
}
