const timeFormat = new Intl.DateTimeFormat("en-US", { hour: "numeric", minute: "2-digit" });

/** "6:05 PM" in the local time zone. */
export const formatTime = (timestamp: string): string => timeFormat.format(new Date(timestamp));

/** "1:15" for 75 seconds. */
export const formatDuration = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
