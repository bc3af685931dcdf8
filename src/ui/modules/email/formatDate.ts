import { toLocalDay } from "@/ui/kit/dates";

// `undefined` selects the app's language.
const timeFormat = new Intl.DateTimeFormat(undefined, { hour: "2-digit", minute: "2-digit" });
const dayFormat = new Intl.DateTimeFormat(undefined, { month: "short", day: "numeric" });

/** Returns the time of a message from today, or the date of an older one. */
export function formatDate(timestamp = "", today: string): string {
  const date = new Date(timestamp);
  if (Number.isNaN(date.getTime())) return "";
  return (toLocalDay(date) === today ? timeFormat : dayFormat).format(date);
}
