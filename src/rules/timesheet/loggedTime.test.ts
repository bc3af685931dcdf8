import { expect, test } from "vitest";
import { formatHms, formatHrsMins, logDurationMinutes } from "./loggedTime";

test.each([
  ["22:00", "23:30", 90],
  ["09:00:59", "09:01:00", 1],
  ["23:30", "00:30", 0],
])("a log from %s to %s lasts %i minutes", (startTime, endTime, minutes) => {
  expect(logDurationMinutes({ startTime, endTime })).toBe(minutes);
});

test.each([
  [0, "00Hrs:00Mins", "00:00:00"],
  [59.6, "01Hrs:00Mins", "01:00:00"],
  [125, "02Hrs:05Mins", "02:05:00"],
  [6000, "100Hrs:00Mins", "100:00:00"],
])("%d minutes read %s", (minutes, words, clock) => {
  expect(formatHrsMins(minutes)).toBe(words);
  expect(formatHms(minutes)).toBe(clock);
});
