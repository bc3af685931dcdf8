import { nextOptionColor, type StageOption } from "@/contract/constants/settings";

type Stages = readonly StageOption[];

/** Between the pinned rows at both ends of the list: from the first index on, up to the second. */
export function reorderableRange(rows: Stages): [start: number, end: number] {
  const first = rows.findIndex(({ pinned }) => !pinned);
  const start = first < 0 ? rows.length : first;
  return [start, Math.max(start, rows.findLastIndex(({ pinned }) => !pinned) + 1)];
}

const placeOf = (rows: Stages, label: string) => rows.findIndex((row) => row.label === label);

/** The row takes another one's place. Pinned ones neither move nor give way. */
export function moveStage<Rows extends Stages>(
  rows: Rows,
  label: string,
  target: string,
): Rows | StageOption[] {
  const [from, to] = [placeOf(rows, label), placeOf(rows, target)];
  const [start, end] = reorderableRange(rows);
  const canMove =
    from !== to && [from, to].every((place) => start <= place && place < end && !rows[place].pinned);
  return canMove ? rows.toSpliced(from, 1).toSpliced(to, 0, rows[from]) : rows;
}

/** The stored rows with one of them right behind the row that it stands behind in this order. */
export function applyStagePosition(rows: StageOption[], label: string, order: Stages): StageOption[] {
  const moved = rows[placeOf(rows, label)];
  const above = order[placeOf(order, label) - 1];
  const rest = rows.filter((row) => row !== moved);
  const place = above ? placeOf(rest, above.label) + 1 : 0;
  // Somebody else has just deleted one of the two.
  if (!moved || (above && place === 0)) return rows;
  return rest.toSpliced(place, 0, moved);
}

export const addStage = (rows: StageOption[], label: string): StageOption[] =>
  placeOf(rows, label) < 0 ? [...rows, { label, color: nextOptionColor(rows.length), pinned: false }] : rows;

export const renameStage = (rows: StageOption[], label: string, next: string): StageOption[] =>
  placeOf(rows, next) < 0 ? rows.map((row) => (row.label === label ? { ...row, label: next } : row)) : rows;
