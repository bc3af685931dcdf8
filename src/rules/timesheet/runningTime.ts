/**
 * Formats a duration such as "01:42:16" or "30:00:00". A negative one becomes 0, because the server's clock can be
 * ahead.
 */
export function formatRunningTime(milliseconds: number): string {
  const seconds = Math.max(0, Math.floor(milliseconds / 1000));
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60]
    .map((part) => String(Math.floor(part)).padStart(2, "0"))
    .join(":");
}
