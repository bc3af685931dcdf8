import type { BusinessHours, Shift } from "./choices/settings";

const isUntouched = ({ id, startTime, endTime, graceMinutes }: Shift) =>
  id === "general" && startTime === "09:30" && endTime === "18:30" && graceMinutes === 15;

/** The firm's working shifts. Until it defines others there is the general one, during its business hours. */
export function shiftsOf(defined: readonly Shift[], hours: BusinessHours): readonly Shift[] {
  const [first, ...others] = defined;
  if (first && (others.length > 0 || !isUntouched(first))) return defined;
  const { start: startTime, end: endTime, graceMinutes } = hours;
  const general = first ?? { id: "general", name: "General", isDefault: true };
  return [{ ...general, startTime, endTime, graceMinutes }];
}

/** The shift that somebody works: the default one unless he has his own. */
export const resolveShift = (shifts: readonly Shift[], shiftId?: string | null): Shift | undefined =>
  shifts.find(({ id }) => id === shiftId) ?? shifts.find(({ isDefault }) => isDefault) ?? shifts[0];

/** 570 for "09:30". */
export const minuteOfDay = (time: string): number => {
  const [hours = 0, minutes = 0] = time.split(":").map(Number);
  return hours * 60 + minutes;
};

/** Whether it ends on the next day, as it does with an end at or before the start. */
export const runsPastMidnight = ({ startTime, endTime }: Shift): boolean =>
  minuteOfDay(endTime) <= minuteOfDay(startTime);

export function shiftDurationSeconds(shift: Shift): number {
  const minutes = minuteOfDay(shift.endTime) - minuteOfDay(shift.startTime);
  return (runsPastMidnight(shift) ? minutes + 24 * 60 : minutes) * 60;
}
