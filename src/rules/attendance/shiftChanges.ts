import type { Shift } from "@/contract/constants/settings";

const shiftEntries = (shift: Shift) => Object.entries(shift) as [keyof Shift, unknown][];

/** Makes a shift the only default. Without a shift of this id, the first one becomes the default. */
export function withDefaultShift(shifts: readonly Shift[], id: string | undefined): Shift[] {
  const defaultShift = shifts.find((shift) => shift.id === id) ?? shifts[0];
  return shifts.map((shift) => ({ ...shift, isDefault: shift === defaultShift }));
}

const findDefaultId = (shifts: readonly Shift[]) => shifts.find(({ isDefault }) => isDefault)?.id;

export const withoutShift = (shifts: readonly Shift[], id: string): Shift[] => {
  const remaining = shifts.filter((shift) => shift.id !== id);
  return withDefaultShift(remaining, findDefaultId(remaining));
};

/** Applies one user's changes to the stored shifts. Changes that other users have saved since `before` are kept. */
export function mergeShiftChanges(
  stored: readonly Shift[],
  { before, after }: { before: readonly Shift[]; after: readonly Shift[] },
): Shift[] {
  const shiftsBefore = new Map(before.map((shift) => [shift.id, shift]));
  const shiftsAfter = new Map(after.map((shift) => [shift.id, shift]));
  const merged = stored.flatMap((shift) => {
    const [shiftBefore, shiftAfter] = [shiftsBefore.get(shift.id), shiftsAfter.get(shift.id)];
    // The shift was added by another user, or by an earlier save of this user whose answer got lost.
    if (!shiftBefore) return shiftAfter ?? shift;
    if (!shiftAfter) return [];
    return {
      ...shift,
      ...Object.fromEntries(
        shiftEntries(shiftAfter).filter(([field, value]) => value !== shiftBefore[field]),
      ),
    };
  });
  const knownIds = new Set([...stored, ...before].map(({ id }) => id));
  const added = after.filter(({ id }) => !knownIds.has(id));
  const defaultId = findDefaultId(after);
  return withDefaultShift(
    [...merged, ...added],
    defaultId === findDefaultId(before) ? findDefaultId(stored) : defaultId,
  );
}

export const hasDuplicateNames = (shifts: readonly Shift[]): boolean =>
  new Set(shifts.map(({ name }) => name.trim().toLowerCase())).size < shifts.length;
