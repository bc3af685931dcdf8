import type { RegisterEntry } from "@/rules/secretarial/common/model";
import { inr, num, str } from "@/rules/secretarial/common/textAndNumbers";

/** Distinctive numbers: "1–100", with "?" for an end that wasn't entered. */
export const rng = (from: unknown, to: unknown): string =>
  str(from) || str(to) ? `${str(from) || "?"}–${str(to) || "?"}` : "";

/** Tells when an entry's distinctive numbers are more or fewer than its securities. */
export function rangeCheck({ qty, distFrom, distTo }: RegisterEntry, bad: (message: string) => void) {
  const span = num(distTo) - num(distFrom) + 1;
  if (num(qty) && num(distFrom) && num(distTo) && span !== num(qty)) {
    bad(`Distinctive range ${rng(distFrom, distTo)} covers ${inr(span)} shares, not ${inr(qty)}.`);
  }
}

interface Range {
  from: number;
  to: number;
}

/** Finds the ranges that touch another, in their own order, without comparing each with each. */
export function createOverlapFinder<T extends Range>(ranges: readonly T[]): (range: Range) => T[] {
  const sorted = ranges.map((range, place) => ({ range, place })).sort((a, b) => a.range.from - b.range.from);
  let furthest = Number.NEGATIVE_INFINITY;
  const reach = sorted.map(({ range }) => {
    furthest = Math.max(furthest, range.to);
    return furthest;
  });
  return ({ from, to }) => {
    const found: typeof sorted = [];
    let [index, end] = [0, sorted.length];
    while (index < end) {
      const middle = (index + end) >> 1;
      if (sorted[middle].range.from <= to) index = middle + 1;
      else end = middle;
    }
    for (index -= 1; index >= 0 && reach[index] >= from; index -= 1) {
      if (sorted[index].range.to >= from) found.push(sorted[index]);
    }
    return found.sort((a, b) => a.place - b.place).map(({ range }) => range);
  };
}
