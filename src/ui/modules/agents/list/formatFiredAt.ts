const localDateTimeFormat = new Intl.DateTimeFormat("en-GB", {
  day: "2-digit",
  month: "short",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
});

const isTimestamp = (text: string) => !Number.isNaN(Date.parse(text));

/** Formats a time in the computer's time zone, such as "05 Mar 2026, 14:07". */
export const formatFiredAt = (timestamp: string): string =>
  isTimestamp(timestamp) ? localDateTimeFormat.format(new Date(timestamp)) : timestamp;

/** Like `formatFiredAt`, but returns "—" if the agent has never run. */
export const formatTriggeredAt = (timestamp: string | null): string =>
  timestamp && isTimestamp(timestamp) ? formatFiredAt(timestamp) : "—";
