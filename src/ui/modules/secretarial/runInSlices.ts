/** A calculation may block the window for this long without being noticed. */
const SLICE_MS = 30;

/** Continues a calculation for a short time. Returns its result, or undefined if it isn't finished yet. */
export function runSlice<T>(calculation: Iterator<undefined, T>): { result: T } | undefined {
  const sliceEnd = performance.now() + SLICE_MS;
  while (performance.now() < sliceEnd) {
    const { done, value } = calculation.next();
    if (done) return { result: value };
  }
}

/** Runs a long calculation, and lets the window respond to the user in between. */
export async function runInSlices<T>(calculation: Iterator<undefined, T>): Promise<T> {
  for (;;) {
    const finished = runSlice(calculation);
    if (finished) return finished.result;
    await new Promise((resolve) => setTimeout(resolve));
  }
}
