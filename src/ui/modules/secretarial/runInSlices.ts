/** So long may the rules keep the window from anything else, in milliseconds. */
const TURN = 30;

/** Goes on with what the rules do in steps, for one turn. Answers only when it is done. */
export function takeTurn<T>(steps: Iterator<undefined, T>): { found: T } | undefined {
  const end = performance.now() + TURN;
  while (performance.now() < end) {
    const { done, value } = steps.next();
    if (done) return { found: value };
  }
}

/** What the rules find in steps, while the window does something else in between. */
export async function runInSlices<T>(steps: Iterator<undefined, T>): Promise<T> {
  for (;;) {
    const end = takeTurn(steps);
    if (end) return end.found;
    await new Promise((resolve) => setTimeout(resolve));
  }
}
