import { afterEach, describe, expect, test, vi } from "vitest";

/** Loads the module again, because its formatters keep the time zone in which they were created. */
async function datesIn(timeZone: string) {
  vi.stubEnv("TZ", timeZone);
  vi.resetModules();
  return import("./dates");
}

afterEach(() => vi.unstubAllEnvs());

describe.each(["Asia/Kolkata", "America/Los_Angeles"])("in %s", (timeZone) => {
  test.each([
    ["2026-04-05", "05 Apr 2026"],
    ["2026-09-01", "01 Sept 2026"],
    ["2026-02-30", "2026-02-30"],
    ["2026-13-45", "2026-13-45"],
    ["soon", "soon"],
    ["", "—"],
    [null, "—"],
  ])("the date %j is shown as %j", async (value, text) => {
    const { formatDateOnly } = await datesIn(timeZone);
    expect(formatDateOnly(value)).toBe(text);
  });

  test.each([
    ["9:05", "9:05 am"],
    ["12:00", "12:00 pm"],
    ["00:00", "12:00 am"],
    ["18:05", "6:05 pm"],
    ["24:15", "12:15 am"],
    ["09:30:00", "09:30:00"],
    ["", "—"],
  ])("the time %j is shown as %j", async (value, text) => {
    const { formatTime12 } = await datesIn(timeZone);
    expect(formatTime12(value)).toBe(text);
  });
});

test("a timestamp is shown in the local time zone", async () => {
  const justAfterMidnight = "2026-03-31T19:00:00.000Z";
  const { formatDateOnly, formatDateTime, toLocalDay } = await datesIn("Asia/Kolkata");
  expect(formatDateOnly(justAfterMidnight)).toBe("01 Apr 2026");
  expect(formatDateTime(justAfterMidnight)).toBe("01 Apr 2026, 12:30 am");
  expect(formatDateTime("no date")).toBe("no date");
  expect(formatDateTime(undefined)).toBe("—");
  expect(toLocalDay(justAfterMidnight)).toBe("2026-04-01");
});

test.each([
  ["2026-03-01", -1, "2026-02-28"],
  ["2028-03-01", -1, "2028-02-29"],
  ["2026-12-31", 1, "2027-01-01"],
])("shiftDate: %s and %i days give %s", async (day, days, moved) => {
  const { shiftDate } = await datesIn("America/Los_Angeles");
  expect(shiftDate(day, days)).toBe(moved);
});
