const clock = new Intl.DateTimeFormat("en-US", { hour: "numeric", minute: "2-digit" });

/** "6:05 PM" on this machine's clock. */
export const formatTime = (instant: string): string => clock.format(new Date(instant));

/** "1:15" */
export const formatDuration = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
