import { useSyncExternalStore } from "react";

const SECOND_MS = 1000;
const listeners = new Set<() => void>();
let timer: ReturnType<typeof setInterval> | undefined;

/** One timer for all that ticks, so that everything ticks at once. */
function eachSecond(listener: () => void) {
  listeners.add(listener);
  timer ??= setInterval(() => {
    for (const each of listeners) each();
  }, SECOND_MS);
  return () => {
    listeners.delete(listener);
    if (listeners.size > 0) return;
    clearInterval(timer);
    timer = undefined;
  };
}

/**
 * What follows from the time, worked out anew each second. Only where it has changed something is drawn again: a label
 * of hours and minutes once a minute.
 */
export const useTicking = <Value extends string | number | boolean>(read: (now: number) => Value): Value =>
  // biome-ignore lint/plugin: here it is drawn anew
  useSyncExternalStore(eachSecond, () => read(Date.now()));

const MINUTE_MS = 60 * SECOND_MS;
/** For what needs the time itself: `useTicking(fullMinute)`. */
export const fullMinute = (now: number): number => now - (now % MINUTE_MS);
