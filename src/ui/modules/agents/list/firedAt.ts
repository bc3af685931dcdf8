const localInstant = new Intl.DateTimeFormat("en-GB", {
  day: "2-digit",
  month: "short",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
});

const isInstant = (text: string) => !Number.isNaN(Date.parse(text));

/** "05 Mar 2026, 14:07" on this machine's clock. */
export const formatFiredAt = (instant: string): string =>
  isInstant(instant) ? localInstant.format(new Date(instant)) : instant;

/** The same for an agent's last time, or "—" where there was none. */
export const formatTriggeredAt = (instant: string | null): string =>
  instant && isInstant(instant) ? formatFiredAt(instant) : "—";
