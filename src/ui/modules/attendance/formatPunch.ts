const indianTime = new Intl.DateTimeFormat("en-IN", {
  hour: "2-digit",
  minute: "2-digit",
  hour12: true,
  timeZone: "Asia/Kolkata",
});

/** "09:30 am" as the clocks in India showed it, wherever the machine stands, or "—" without a punch. */
export const formatPunch = (instant: string | null | undefined): string =>
  instant ? indianTime.format(new Date(instant)) : "—";
