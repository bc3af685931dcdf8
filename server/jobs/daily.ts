import type { Desk } from "@server/door/answers";
import { inIndia } from "@server/store/clock";
import type { WholeFirm } from "@server/store/firm";

/** What the server does by itself for each firm, once a day. After a restart it is done again that day. */
export interface DailyJob {
  /** The time in India from which on it is done: "06:00". */
  at: string;
  run: (desk: Desk, firm: WholeFirm) => Promise<void>;
}

const LOOKS_EACH_MS = 60_000;

/** Does each job at its hour, or at once when the server starts later. Answers how to end them. */
export function startDailyJobs(desk: Desk, jobs: readonly DailyJob[]): () => void {
  const { store, clock } = desk;
  const doneOn = new Map<DailyJob, string>();
  let isEnded = false;

  async function doForAll(job: DailyJob): Promise<void> {
    for (const { id, status } of store.server.list("firms")) {
      if (isEnded) return;
      if (status !== "active") continue;
      await job.run(desk, store.firm(id, { id: null, now: clock.now })).catch((error) => {
        // One firm's trouble keeps nobody else waiting.
        if (!isEnded) console.error(error);
      });
    }
  }

  function look(): void {
    const { day, time } = inIndia(clock.now());
    for (const job of jobs) {
      if (time < job.at || doneOn.get(job) === day) continue;
      doneOn.set(job, day);
      void doForAll(job);
    }
  }

  look();
  const timer = setInterval(look, LOOKS_EACH_MS);
  return () => {
    isEnded = true;
    clearInterval(timer);
  };
}
