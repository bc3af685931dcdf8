import { ApiError } from "./ApiError";

/** What takes more than one request. Its next one comes from this page, which therefore waits before it ends. */
const underWay = new Set<Promise<unknown>>();

function toItsEnd<Result>(running: Promise<Result>): Promise<Result> {
  const ending = running.then(forget, forget);
  function forget() {
    underWay.delete(ending);
  }
  underWay.add(ending);
  return running;
}

export const isUnderWay = (): boolean => underWay.size > 0;

/** A server that doesn't answer holds up nobody for longer. */
const LONGEST_WAIT_MS = 5000;

/** Waits until all is done. */
export async function allDone(): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const givenUp = new Promise<void>((resolve) => {
    timer = setTimeout(() => {
      underWay.clear();
      resolve();
    }, LONGEST_WAIT_MS);
  });
  while (isUnderWay()) await Promise.race([Promise.all(underWay), givenUp]);
  clearTimeout(timer);
}

/** The last of what is done one after the other, by what it is about. */
const lastAbout = new Map<string, Promise<unknown>>();

/** Does what is about the same thing in the order in which it was asked for. What fails holds up nothing that follows. */
export function inOrder<Result>(about: string, run: () => Promise<Result>): Promise<Result> {
  const running = lastAbout.get(about)?.then(run, run) ?? run();
  const forget = () => {
    if (lastAbout.get(about) === running) lastAbout.delete(about);
  };
  running.then(forget, forget);
  lastAbout.set(about, running);
  return toItsEnd(running);
}

/** Only who is refused again and again needs more: each time, somebody else has got through. */
const MOST_TRIES = 20;

const isOutdated = (error: unknown): error is ApiError =>
  error instanceof ApiError && error.fieldErrors?.madeOf !== undefined;

/**
 * Sends a change with what it was made of (`madeOf`). When the server has something else by then, the change is made of
 * that, so that two people who change one value at the same moment keep each other's changes.
 */
export function onNewest<Known, Result>(
  known: Known,
  read: (refusal: ApiError) => Known | Promise<Known>,
  send: (known: Known) => Promise<Result>,
): Promise<Result> {
  async function attempt(newest: Known, tries: number): Promise<Result> {
    try {
      return await send(newest);
    } catch (error) {
      if (!isOutdated(error) || tries === MOST_TRIES) throw error;
      return attempt(await read(error), tries + 1);
    }
  }
  return toItsEnd(attempt(known, 1));
}
