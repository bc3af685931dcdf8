import type { Shift } from "@/contract/constants/settings";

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

/**
 * Completes the shifts after the form has merged the user's changes into the stored ones: there is one default shift, and
 * no shift twice.
 */
export function completeMergedShifts(stored: readonly Shift[], merged: readonly Shift[]): Shift[] {
  // If a new shift was stored without an answer and then changed, the later entry has the changes.
  const shifts = [...new Map(merged.map((shift) => [shift.id, shift])).values()];
  const storedDefaultId = findDefaultId(stored);
  const newDefaultId = findDefaultId(shifts.filter(({ id }) => id !== storedDefaultId));
  return withDefaultShift(shifts, newDefaultId ?? storedDefaultId);
}

export const hasDuplicateNames = (shifts: readonly Shift[]): boolean =>
  new Set(shifts.map(({ name }) => name.trim().toLowerCase())).size < shifts.length;
