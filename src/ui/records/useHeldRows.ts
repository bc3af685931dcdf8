import { useState } from "react";

interface Seen<Row> {
  question: string;
  /** As they were loaded last. */
  rows: readonly Row[];
  all: readonly Row[];
}

/**
 * The rows of a list over which somebody fills a form. Those that are gone since he has seen them stay in their places, as
 * long as the list answers the same question: he may have typed something there, or be about to.
 */
export function useHeldRows<Row extends { id: string }>(
  question: string,
  { data, isFetching }: { data: readonly Row[] | undefined; isFetching: boolean },
): { rows: readonly Row[]; isGone: (row: Row) => boolean } {
  const [seen, setSeen] = useState<Seen<Row>>();
  const known = seen?.question === question ? seen : undefined;
  // What was kept from an earlier look may be old: he hasn't seen it yet.
  if (data && !isFetching && data !== known?.rows) {
    const now = new Map(data.map((row) => [row.id, row]));
    const before = known?.all ?? [];
    const ids = new Set(before.map(({ id }) => id));
    const all = [...before.map((row) => now.get(row.id) ?? row), ...data.filter(({ id }) => !ids.has(id))];
    setSeen({ question, rows: data, all });
  }
  const there = new Set((known?.rows ?? data)?.map(({ id }) => id));
  return { rows: known?.all ?? data ?? [], isGone: ({ id }) => !there.has(id) };
}
