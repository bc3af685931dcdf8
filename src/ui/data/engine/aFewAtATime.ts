/**
 * Enough to keep the server busy, also while a busy machine takes its time with each. Thousands at once would wait for
 * one another until their time is up.
 */
const AT_ONCE = 24;

/** Does something with each of many items, in their order. */
export async function aFewAtATime<Item>(
  items: readonly Item[],
  run: (item: Item) => Promise<unknown>,
  atOnce = AT_ONCE,
): Promise<void> {
  const waiting = items.values();
  const takeTurns = async () => {
    for (const item of waiting) await run(item);
  };
  await Promise.all(Array.from({ length: atOnce }, takeTurns));
}

let running = 0;
const waiting: (() => void)[] = [];

/** For loads that nobody begins in a row: each waits until fewer are running. */
export async function inTurn<Result>(load: () => Promise<Result>): Promise<Result> {
  if (running < AT_ONCE) running += 1;
  else await new Promise<void>((begin) => waiting.push(begin));
  try {
    return await load();
  } finally {
    const next = waiting.shift();
    if (next) next();
    else running -= 1;
  }
}
