const DAY_MS = 24 * 60 * 60 * 1000;

/** The 42 days that a calendar shows for a month, "2026-08": six weeks from the Sunday on or before its first day. */
export function buildGrid(month: string): string[] {
  const first = new Date(`${month}-01`);
  const sunday = first.getTime() - first.getUTCDay() * DAY_MS;
  return Array.from({ length: 42 }, (_, index) =>
    new Date(sunday + index * DAY_MS).toISOString().slice(0, 10),
  );
}
