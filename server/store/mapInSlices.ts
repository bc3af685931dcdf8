import { setImmediate } from "node:timers/promises";

const SLICE_MS = 10;

/** Like `items.map(run)`, but pauses regularly so that other requests can run in between. */
export async function mapInSlices<T, R>(items: readonly T[], run: (item: T) => R): Promise<R[]> {
  const results: R[] = [];
  // Zero, so that the first pause follows the first item: reading the items may have taken long already.
  let sliceEnd = 0;
  for (const item of items) {
    results.push(run(item));
    if (performance.now() < sliceEnd) continue;
    await setImmediate();
    sliceEnd = performance.now() + SLICE_MS;
  }
  return results;
}
