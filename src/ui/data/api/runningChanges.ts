import { ApiError } from "./ApiError";

/**
 * Changes that take several requests. The window has to wait for them before it closes, because it sends the next
 * request.
 */
const runningChanges = new Set<Promise<unknown>>();

function trackRunningChange<Result>(running: Promise<Result>): Promise<Result> {
  const ended = running.then(forget, forget);
  function forget() {
    runningChanges.delete(ended);
  }
  runningChanges.add(ended);
  return running;
}

export const hasRunningChanges = (): boolean => runningChanges.size > 0;

/** After this time, the window closes even if the server hasn't answered. */
const MAX_WAIT_MS = 5000;

/** Resolves when all changes are finished, or after `MAX_WAIT_MS`. */
export async function waitForRunningChanges(): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<void>((resolve) => {
    timer = setTimeout(() => {
      runningChanges.clear();
      resolve();
    }, MAX_WAIT_MS);
  });
  while (hasRunningChanges()) await Promise.race([Promise.all(runningChanges), timeout]);
  clearTimeout(timer);
}

/** The latest call of `runInSequence` for each key. */
const lastByKey = new Map<string, Promise<unknown>>();

/**
 * Runs functions with the same key one after another, in the order of the calls. If one fails, the next one still
 * runs.
 */
export function runInSequence<Result>(key: string, run: () => Promise<Result>): Promise<Result> {
  const running = lastByKey.get(key)?.then(run, run) ?? run();
  const forget = () => {
    if (lastByKey.get(key) === running) lastByKey.delete(key);
  };
  running.then(forget, forget);
  lastByKey.set(key, running);
  return trackRunningChange(running);
}

/** Each attempt fails only if yet another user was faster, so this limit is hardly ever reached. */
const MAX_ATTEMPTS = 20;

const isEditConflict = (error: unknown): error is ApiError =>
  error instanceof ApiError && error.fieldErrors?.madeOf !== undefined;

/**
 * Sends a change that is based on `original`. If another user has changed the stored value since then, it is read
 * again, and the change is sent again based on it. So two users who change the same value at the same time keep
 * each other's changes.
 */
export function retryOnConflict<Original, Result>(
  original: Original,
  readStored: (refusal: ApiError) => Original | Promise<Original>,
  send: (latest: Original) => Promise<Result>,
): Promise<Result> {
  async function attempt(newest: Original, attempts: number): Promise<Result> {
    try {
      return await send(newest);
    } catch (error) {
      if (!isEditConflict(error) || attempts === MAX_ATTEMPTS) throw error;
      return attempt(await readStored(error), attempts + 1);
    }
  }
  return trackRunningChange(attempt(original, 1));
}
