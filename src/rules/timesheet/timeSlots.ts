import { minuteOfDay } from "@/contract/shifts";
import type { TimesheetLog } from "@/contract/timesheet";
import { INDIA_UTC_OFFSET_MS } from "@/rules/calendar/indianTime";
import { logDurationMinutes, twoDigits } from "./loggedTime";

/** The timeline of a day is cut into quarters of an hour. The last one's end, midnight, counts as a slot too. */
export const SLOTS_PER_HOUR = 4;
const TOTAL_SLOTS = 24 * SLOTS_PER_HOUR;
export const SLOT_HEIGHT = 20;
export const HOUR_HEIGHT = SLOT_HEIGHT * SLOTS_PER_HOUR;

export const clampSlot = (slot: number): number => Math.min(TOTAL_SLOTS - 1, Math.max(0, slot));

/** A stretch of one day that is being selected. `endSlot` may lie above `startSlot`; both belong to it. */
export interface DragRange {
  day: string;
  startSlot: number;
  endSlot: number;
}

/** The first slot of a selection, and the one after its last. */
export const slotBounds = ({ startSlot, endSlot }: DragRange): [first: number, after: number] => [
  Math.min(startSlot, endSlot),
  Math.max(startSlot, endSlot) + 1,
];

const minutesInto = (slot: number) => (slot % SLOTS_PER_HOUR) * (60 / SLOTS_PER_HOUR);

/** "09:15" for slot 37. No entry can end at midnight, so that is a minute earlier. */
export const slotToTimeString = (slot: number): string =>
  slot >= TOTAL_SLOTS
    ? "23:59"
    : `${twoDigits(Math.floor(slot / SLOTS_PER_HOUR))}:${twoDigits(minutesInto(slot))}`;

const halfOfDay = (hour: number) => (hour % 24 < 12 ? "AM" : "PM");

/** "9 AM", "12 PM" */
export const formatHourLabel = (hour: number): string => `${hour % 12 || 12} ${halfOfDay(hour)}`;

/** "9:15 AM" for slot 37, "12:00 AM" for both ends of the day. */
export function slotToLabel(slot: number): string {
  const hour = Math.floor(slot / SLOTS_PER_HOUR);
  return `${hour % 12 || 12}:${twoDigits(minutesInto(slot))} ${halfOfDay(hour)}`;
}

/** 9.5 for "09:30": the hours since midnight, by which everything has its place on a day. */
export const logTimeToOffset = (time: string): number => minuteOfDay(time) / 60;

const HOUR_MS = 60 * 60 * 1000;
/** The same for an instant. */
export const timeToOffset = (instant: string | number): number =>
  ((new Date(instant).getTime() + INDIA_UTC_OFFSET_MS) / HOUR_MS) % 24;

export const totalHoursForDay = (logs: readonly TimesheetLog[]): number =>
  logs.reduce((sum, log) => sum + logDurationMinutes(log), 0) / 60;

/** Rounded before they are split, or 59.6 minutes would read as 60 of them. */
function hoursAndMinutes(hours: number): [hours: number, minutes: number] {
  const minutes = Math.round(Math.abs(hours) * 60);
  return [Math.floor(minutes / 60), minutes % 60];
}

/** "07:45", "-01:30" */
export function formatHoursAsClock(hours: number): string {
  const [whole, minutes] = hoursAndMinutes(hours);
  return `${hours < 0 ? "-" : ""}${twoDigits(whole)}:${twoDigits(minutes)}`;
}

/** "7h 30m", "−23h 00m" */
export function formatHoursLong(hours: number): string {
  const [whole, minutes] = hoursAndMinutes(hours);
  return `${hours < 0 ? "−" : ""}${whole}h ${twoDigits(minutes)}m`;
}
