const SHOWN = 5;

/** The indexes of the pages that get a button: up to five in a row, the current one in their middle. */
export function pageNumbers(current: number, pageCount: number): number[] {
  const size = Math.min(SHOWN, pageCount);
  const first = Math.max(0, Math.min(current - 2, pageCount - size));
  return Array.from({ length: size }, (_, i) => first + i);
}
