import { setImmediate } from "node:timers/promises";

const TURN_MS = 10;

/** Does the same with each of many, and lets all else that waits have its turn in between. */
export async function inTurns<T, R>(items: readonly T[], run: (item: T) => R): Promise<R[]> {
  const done: R[] = [];
  // What was read for them in one go has taken a turn already.
  let end = 0;
  for (const item of items) {
    done.push(run(item));
    if (performance.now() < end) continue;
    await setImmediate();
    end = performance.now() + TURN_MS;
  }
  return done;
}
