/**
 * Enough to keep the server busy, even if each request takes long. With thousands at the same time, requests would
 * time out while they wait.
 */
const MAX_CONCURRENT = 24;

/** Calls `run` for each item in order, for at most `maxConcurrent` items at the same time. */
export async function forEachConcurrently<Item>(
  items: readonly Item[],
  run: (item: Item) => Promise<unknown>,
  maxConcurrent = MAX_CONCURRENT,
): Promise<void> {
  const remaining = items.values();
  const runRemaining = async () => {
    for (const item of remaining) await run(item);
  };
  await Promise.all(Array.from({ length: maxConcurrent }, runRemaining));
}

let running = 0;
const queue: (() => void)[] = [];

/** Delays a load while too many others are running. For loads that start independently, such as one for each row. */
export async function limitConcurrency<Result>(load: () => Promise<Result>): Promise<Result> {
  if (running < MAX_CONCURRENT) running += 1;
  else await new Promise<void>((begin) => queue.push(begin));
  try {
    return await load();
  } finally {
    const next = queue.shift();
    if (next) next();
    else running -= 1;
  }
}
