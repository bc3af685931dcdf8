import type { Shift } from "@/contract/constants/settings";

const partsOf = (shift: Shift) => Object.entries(shift) as [keyof Shift, unknown][];

/** Exactly one shift is the default: this one, or the first when it is gone. */
export function withDefaultShift(shifts: readonly Shift[], id: string | undefined): Shift[] {
  const chosen = shifts.find((shift) => shift.id === id) ?? shifts[0];
  return shifts.map((shift) => ({ ...shift, isDefault: shift === chosen }));
}

const defaultOf = (shifts: readonly Shift[]) => shifts.find(({ isDefault }) => isDefault)?.id;

export const withoutShift = (shifts: readonly Shift[], id: string): Shift[] => {
  const kept = shifts.filter((shift) => shift.id !== id);
  return withDefaultShift(kept, defaultOf(kept));
};

/** The stored shifts with what somebody has changed in his list of them. What colleagues changed meanwhile stays. */
export function mergeShiftChanges(
  stored: readonly Shift[],
  { before, after }: { before: readonly Shift[]; after: readonly Shift[] },
): Shift[] {
  const old = new Map(before.map((shift) => [shift.id, shift]));
  const changed = new Map(after.map((shift) => [shift.id, shift]));
  const kept = stored.flatMap((shift) => {
    const [was, is] = [old.get(shift.id), changed.get(shift.id)];
    // A colleague's, or added here by a save whose answer got lost.
    if (!was) return is ?? shift;
    if (!is) return [];
    return { ...shift, ...Object.fromEntries(partsOf(is).filter(([part, value]) => value !== was[part])) };
  });
  const known = new Set([...stored, ...before].map(({ id }) => id));
  const added = after.filter(({ id }) => !known.has(id));
  const wanted = defaultOf(after);
  return withDefaultShift([...kept, ...added], wanted === defaultOf(before) ? defaultOf(stored) : wanted);
}

/** Whether two shifts can't be told apart. */
export const hasDuplicateNames = (shifts: readonly Shift[]): boolean =>
  new Set(shifts.map(({ name }) => name.trim().toLowerCase())).size < shifts.length;
