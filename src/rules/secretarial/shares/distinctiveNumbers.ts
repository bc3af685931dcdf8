import type { RegisterEntry } from "@/rules/secretarial/common/model";
import { inr, num, str } from "@/rules/secretarial/common/textAndNumbers";

/** Formats a range of distinctive numbers, by which shares are identified: "1–100". A missing number becomes "?". */
export const rng = (from: unknown, to: unknown): string =>
  str(from) || str(to) ? `${str(from) || "?"}–${str(to) || "?"}` : "";

/** Reports an entry whose distinctive numbers don't match its number of securities. */
export function rangeCheck({ qty, distFrom, distTo }: RegisterEntry, bad: (message: string) => void) {
  const span = num(distTo) - num(distFrom) + 1;
  if (num(qty) && num(distFrom) && num(distTo) && span !== num(qty)) {
    bad(`Distinctive range ${rng(distFrom, distTo)} covers ${inr(span)} shares, not ${inr(qty)}.`);
  }
}

interface NumberRange {
  from: number;
  to: number;
}

/**
 * Returns a function that finds the overlaps of a range with `ranges`, in their original order. The ranges are sorted
 * only once, because comparing every pair would take too long in a company with thousands of allotments.
 */
export function createOverlapFinder<T extends NumberRange>(
  ranges: readonly T[],
): (range: NumberRange) => T[] {
  const sorted = ranges
    .map((range, position) => ({ range, position }))
    .sort((a, b) => a.range.from - b.range.from);
  let highestEnd = Number.NEGATIVE_INFINITY;
  // For each range, the highest number in it and the ranges before. Once this is too low, the search can stop.
  const highestEnds = sorted.map(({ range }) => {
    highestEnd = Math.max(highestEnd, range.to);
    return highestEnd;
  });
  return ({ from, to }) => {
    const overlapping: typeof sorted = [];
    let [index, end] = [0, sorted.length];
    while (index < end) {
      const middle = (index + end) >> 1;
      if (sorted[middle].range.from <= to) index = middle + 1;
      else end = middle;
    }
    for (index -= 1; index >= 0 && highestEnds[index] >= from; index -= 1) {
      if (sorted[index].range.to >= from) overlapping.push(sorted[index]);
    }
    return overlapping.sort((a, b) => a.position - b.position).map(({ range }) => range);
  };
}
