import { localTodayIso } from "@/ui/kit/dates";

// As the user's own system writes them.
const clock = new Intl.DateTimeFormat(undefined, { hour: "2-digit", minute: "2-digit" });
const dayOfMonth = new Intl.DateTimeFormat(undefined, { month: "short", day: "numeric" });

/** The time of a mail of today, the day of an older one. */
export function formatDate(instant = ""): string {
  const at = new Date(instant);
  if (Number.isNaN(at.getTime())) return "";
  return (localTodayIso(at) === localTodayIso() ? clock : dayOfMonth).format(at);
}
