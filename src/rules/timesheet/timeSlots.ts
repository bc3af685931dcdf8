import { minuteOfDay } from "@/contract/shifts";
import type { TimesheetLog } from "@/contract/timesheet";
import { INDIA_UTC_OFFSET_MS } from "@/rules/calendar/indianTime";
import { logDurationMinutes, twoDigits } from "./loggedTime";

/**
 * The timeline divides a day into slots of 15 minutes, numbered from 0. The number 96 stands for the end of the day.
 */
export const SLOTS_PER_HOUR = 4;
const TOTAL_SLOTS = 24 * SLOTS_PER_HOUR;
/** In pixels. */
export const SLOT_HEIGHT = 20;
export const HOUR_HEIGHT = SLOT_HEIGHT * SLOTS_PER_HOUR;

export const clampSlot = (slot: number): number => Math.min(TOTAL_SLOTS - 1, Math.max(0, slot));

/**
 * The slots of a day that the user is selecting, both included. After dragging upwards, `endSlot` is before
 * `startSlot`.
 */
export interface DragRange {
  day: string;
  startSlot: number;
  endSlot: number;
}

/** The first slot of a selection, and the slot after its last one. */
export const slotBounds = ({ startSlot, endSlot }: DragRange): [first: number, after: number] => [
  Math.min(startSlot, endSlot),
  Math.max(startSlot, endSlot) + 1,
];

const minutesOfSlot = (slot: number) => (slot % SLOTS_PER_HOUR) * (60 / SLOTS_PER_HOUR);

/** "09:15" for slot 37. The end of the day is "23:59", because an entry can't end at midnight. */
export const slotToTimeString = (slot: number): string =>
  slot >= TOTAL_SLOTS
    ? "23:59"
    : `${twoDigits(Math.floor(slot / SLOTS_PER_HOUR))}:${twoDigits(minutesOfSlot(slot))}`;

const amOrPm = (hour: number) => (hour % 24 < 12 ? "AM" : "PM");

/** "9 AM" for 9, "12 PM" for 12. */
export const formatHourLabel = (hour: number): string => `${hour % 12 || 12} ${amOrPm(hour)}`;

/** "9:15 AM" for slot 37, "12:00 AM" for both ends of the day. */
export function slotToLabel(slot: number): string {
  const hour = Math.floor(slot / SLOTS_PER_HOUR);
  return `${hour % 12 || 12}:${twoDigits(minutesOfSlot(slot))} ${amOrPm(hour)}`;
}

/** The hours since midnight, which determine the position on the timeline: 9.5 for "09:30". */
export const logTimeToOffset = (time: string): number => minuteOfDay(time) / 60;

const HOUR_MS = 60 * 60 * 1000;
/** The hours since midnight in India, for a timestamp. */
export const timeToOffset = (timestamp: string | number): number =>
  ((new Date(timestamp).getTime() + INDIA_UTC_OFFSET_MS) / HOUR_MS) % 24;

export const totalHoursForDay = (logs: readonly TimesheetLog[]): number =>
  logs.reduce((sum, log) => sum + logDurationMinutes(log), 0) / 60;

/** Rounds the minutes before splitting them. Otherwise, 59.6 minutes would become "00:60". */
function splitHours(hours: number): [hours: number, minutes: number] {
  const minutes = Math.round(Math.abs(hours) * 60);
  return [Math.floor(minutes / 60), minutes % 60];
}

/** "07:45" for 7.75, "-01:30" for -1.5. */
export function formatHoursAsClock(hours: number): string {
  const [whole, minutes] = splitHours(hours);
  return `${hours < 0 ? "-" : ""}${twoDigits(whole)}:${twoDigits(minutes)}`;
}

/** "7h 30m" for 7.5, "−23h 00m" for -23. */
export function formatHoursLong(hours: number): string {
  const [whole, minutes] = splitHours(hours);
  return `${hours < 0 ? "−" : ""}${whole}h ${twoDigits(minutes)}m`;
}
