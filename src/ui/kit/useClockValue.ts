import { useSyncExternalStore } from "react";

const SECOND_MS = 1000;
const listeners = new Set<() => void>();
let timer: ReturnType<typeof setInterval> | undefined;

/** All components share one timer, so that they change at the same moment. */
function subscribeToSeconds(listener: () => void) {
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
 * Returns a value that depends on the current time, and calculates it every second. The component is rendered again
 * only if the value has changed.
 */
export const useClockValue = <Value extends string | number | boolean>(
  getValue: (now: number) => Value,
): Value =>
  // biome-ignore lint/plugin: this hook renders the component again when the value changes
  useSyncExternalStore(subscribeToSeconds, () => getValue(Date.now()));

const MINUTE_MS = 60 * SECOND_MS;
/** Rounds a time down to the full minute. For components that need the time itself: `useClockValue(startOfMinute)`. */
export const startOfMinute = (now: number): number => now - (now % MINUTE_MS);
