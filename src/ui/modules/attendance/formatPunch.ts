const indianTimeFormat = new Intl.DateTimeFormat("en-IN", {
  hour: "2-digit",
  minute: "2-digit",
  hour12: true,
  timeZone: "Asia/Kolkata",
});

/** Formats the time of a punch in India's time zone, such as "09:30 am". */
export const formatPunch = (timestamp: string | null | undefined): string =>
  timestamp ? indianTimeFormat.format(new Date(timestamp)) : "—";
