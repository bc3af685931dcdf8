import { toLocalDay } from "@/ui/kit/dates";

// In the app's own language.
const clock = new Intl.DateTimeFormat(undefined, { hour: "2-digit", minute: "2-digit" });
const dayOfMonth = new Intl.DateTimeFormat(undefined, { month: "short", day: "numeric" });

/** The time of a mail of today, the day of an older one. */
export function formatDate(instant = "", today: string): string {
  const at = new Date(instant);
  if (Number.isNaN(at.getTime())) return "";
  return (toLocalDay(at) === today ? clock : dayOfMonth).format(at);
}
