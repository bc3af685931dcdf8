import { expect, test } from "vitest";
import { describeLoggedTime, formatHms, formatHrsMins, logDurationMinutes } from "./loggedTime";

test.each([
  ["22:00", "23:30", 90],
  ["09:00:59", "09:01:00", 1],
  ["23:30", "00:30", 0],
])("an entry from %s to %s lasts %i minutes", (startTime, endTime, minutes) => {
  expect(logDurationMinutes({ startTime, endTime })).toBe(minutes);
});

test.each([
  [0, "00Hrs:00Mins", "00:00:00"],
  [59.6, "01Hrs:00Mins", "01:00:00"],
  [125, "02Hrs:05Mins", "02:05:00"],
  [6000, "100Hrs:00Mins", "100:00:00"],
])("formats %d minutes as %s and %s", (minutes, words, clock) => {
  expect(formatHrsMins(minutes)).toBe(words);
  expect(formatHms(minutes)).toBe(clock);
});

test("the days are mentioned if a timer ran for several days", () => {
  const logs = [
    { date: "2027-01-01", startTime: "18:00", endTime: "23:59" },
    { date: "2027-01-02", startTime: "00:00", endTime: "23:59" },
    { date: "2027-01-03", startTime: "00:00", endTime: "23:59" },
    { date: "2027-01-04", startTime: "00:00", endTime: "10:00" },
  ];
  expect(describeLoggedTime(logs)).toBe("Logged 63Hrs:57Mins from Fri 01 Jan to Mon 04 Jan.");
  expect(describeLoggedTime(logs.slice(0, 1))).toBe("Logged 05Hrs:59Mins.");
});
