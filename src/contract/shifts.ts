import type { BusinessHours, Shift } from "./constants/settings";

const isUnchangedDefaultShift = ({ id, startTime, endTime, graceMinutes }: Shift) =>
  id === "general" && startTime === "09:30" && endTime === "18:30" && graceMinutes === 15;

/**
 * The firm's shifts. The general shift has the times of the business hours until the firm changes it or adds another
 * shift.
 */
export function applyBusinessHours(
  storedShifts: readonly Shift[],
  businessHours: BusinessHours,
): readonly Shift[] {
  const [first, ...others] = storedShifts;
  if (first && (others.length > 0 || !isUnchangedDefaultShift(first))) return storedShifts;
  const { start: startTime, end: endTime, graceMinutes } = businessHours;
  const general = first ?? { id: "general", name: "General", isDefault: true };
  return [{ ...general, startTime, endTime, graceMinutes }];
}

/** Returns the shift with this id, or else the default shift. Undefined if there are no shifts. */
export const resolveShift = (shifts: readonly Shift[], shiftId?: string | null): Shift | undefined =>
  shifts.find(({ id }) => id === shiftId) ?? shifts.find(({ isDefault }) => isDefault) ?? shifts[0];

/** Returns 570 for "09:30". */
export const minuteOfDay = (time: string): number => {
  const [hours = 0, minutes = 0] = time.split(":").map(Number);
  return hours * 60 + minutes;
};

/** Whether the shift ends on the next day, because its end isn't later than its start. */
export const runsPastMidnight = ({ startTime, endTime }: Shift): boolean =>
  minuteOfDay(endTime) <= minuteOfDay(startTime);

export function shiftDurationSeconds(shift: Shift): number {
  const minutes = minuteOfDay(shift.endTime) - minuteOfDay(shift.startTime);
  return (runsPastMidnight(shift) ? minutes + 24 * 60 : minutes) * 60;
}
