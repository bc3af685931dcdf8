const SHOWN = 5;

/** Returns the indexes of the pages that get a button: up to five, with the current page in the middle. */
export function pageNumbers(current: number, pageCount: number): number[] {
  const size = Math.min(SHOWN, pageCount);
  const first = Math.max(0, Math.min(current - 2, pageCount - size));
  return Array.from({ length: size }, (_, i) => first + i);
}
