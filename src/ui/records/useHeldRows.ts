import { useState } from "react";

/**
 * The rows of a list over which somebody fills a form. One that he has used stays in its place though it is gone from
 * the list, as long as the list answers the same question: what he typed there must not vanish unseen.
 */
export function useHeldRows<Row extends { id: string }>(
  question: string,
  rows: readonly Row[] | undefined,
  isUsed: (row: Row) => boolean,
): { rows: readonly Row[]; isGone: (row: Row) => boolean } {
  const [seen, setSeen] = useState<{ question: string; rows: readonly Row[]; all: readonly Row[] }>();
  const isSame = seen?.question === question;
  if (rows && !(isSame && seen.rows === rows)) {
    const now = new Map(rows.map((row) => [row.id, row]));
    const before = isSame ? seen.all : [];
    const known = new Set(before.map(({ id }) => id));
    const all = [...before.map((row) => now.get(row.id) ?? row), ...rows.filter(({ id }) => !known.has(id))];
    setSeen({ question, rows, all });
  }
  const there = new Set(rows?.map(({ id }) => id));
  const isGone = ({ id }: Row) => !there.has(id);
  return { rows: (isSame ? seen.all : []).filter((row) => !isGone(row) || isUsed(row)), isGone };
}
