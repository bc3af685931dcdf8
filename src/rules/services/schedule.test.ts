import { expect, test } from "vitest";
import { fyLabel } from "@/rules/calendar/financialYear";
import {
  findPeriod,
  formatDate,
  generateSchedule,
  isLatePeriod,
  type PeriodDays,
  periodsDueThisMonth,
  periodsToDoThisMonth,
  type Recurrence,
  type SchedulePeriod,
  withDueTimings,
} from "./schedule";

const TODAY = "2026-08-10";
const periodOf = (rule: Recurrence, key: string, today = TODAY, overrides?: Map<string, PeriodDays>) =>
  generateSchedule(rule, today, overrides).find((period) => period.key === key);

test("the key of a month contains its calendar year", () => {
  const periods = generateSchedule({ frequency: "Monthly" }, TODAY);
  expect(periods.map(({ key }) => key).join()).toBe(
    "2026-04,2026-05,2026-06,2026-07,2026-08,2026-09,2026-10,2026-11,2026-12,2027-01,2027-02,2027-03",
  );
  expect(periods[0]).toEqual({
    key: "2026-04",
    periodLabel: "Apr 2026",
    subLabel: "Filing for Apr 2026",
    dueMonth: "2026-05",
    dueInLabel: "May 2026",
    startDate: "2026-05-01",
    targetDate: null,
    endDate: null,
    isCurrent: false,
  });
});

test.each([
  ["Quarterly", "Q1 FY26-27 (Apr-Jun)", "Apr-Jun 2026", "Jul 2026", "Jun 2026"],
  ["Quarterly", "Q2 FY26-27 (Jul-Sep)", "Jul-Sep 2026", "Oct 2026", "Sep 2026"],
  ["Quarterly", "Q3 FY26-27 (Oct-Dec)", "Oct-Dec 2026", "Jan 2027", "Dec 2026"],
  ["Quarterly", "Q4 FY26-27 (Jan-Mar)", "Jan-Mar 2027", "Apr 2027", "Mar 2027"],
  ["Half Yearly", "H1 FY26-27 (Apr-Sep)", "Apr-Sep 2026", "Oct 2026", "Sep 2026"],
  ["Half Yearly", "H2 FY26-27 (Oct-Mar)", "Oct-Mar 2027", "Apr 2027", "Mar 2027"],
  ["Yearly", "FY 2026-27", "FY 2026-27", "Apr 2027", "Mar 2027"],
  ["Monthly", "Dec 2026", "Dec 2026", "Jan 2027", "Dec 2026"],
  ["Monthly", "Mar 2027", "Mar 2027", "Apr 2027", "Mar 2027"],
] as const)(
  "%s: work for %s is due after the period or in its last month",
  (frequency, periodLabel, filed, after, within) => {
    const labels = { periodLabel, subLabel: `Filing for ${filed}` };
    const periods = generateSchedule({ frequency }, TODAY);
    expect(periods).toContainEqual(expect.objectContaining({ ...labels, dueInLabel: after }));
    const earlier = generateSchedule({ frequency, dueTiming: "Within period" }, TODAY);
    expect(earlier).toContainEqual(expect.objectContaining({ ...labels, dueInLabel: within }));
  },
);

test.each([
  ["Monthly", "2027-03-31", 12, "2027-03"],
  ["Monthly", "2027-04-01", 12, "2027-04"],
  ["Quarterly", "2027-03-31", 4, "2026-Q4"],
  ["Quarterly", "2027-04-01", 4, "2027-Q1"],
  ["Half Yearly", "2026-09-30", 2, "2026-H1"],
  ["Half Yearly", "2027-01-15", 2, "2026-H2"],
  ["Yearly", "2027-03-31", 1, "2026"],
  ["-", TODAY, 0, undefined],
  [null, TODAY, 0, undefined],
] as const)(
  "%s on %s: there are %i periods, and the current one is %s",
  (frequency, today, count, current) => {
    const periods = generateSchedule({ frequency }, today);
    expect(periods).toHaveLength(count);
    expect(periods.filter(({ isCurrent }) => isCurrent).map(({ key }) => key)).toEqual(
      current ? [current] : [],
    );
  },
);

test.each<[what: string, days: PeriodDays, key: string, today: string, expected: Partial<SchedulePeriod>]>([
  ["day 31 of a month with 31 days", { startDay: 31 }, "2026-04", TODAY, { startDate: "2026-05-31" }],
  [
    "day 31 of a month with 30 days, which belongs to the next month",
    { startDay: 31 },
    "2026-05",
    TODAY,
    { startDate: "2026-07-01", dueInLabel: "Jul 2026" },
  ],
  ["day 30 of February", { targetDueDay: 30 }, "2027-01", TODAY, { targetDate: "2027-03-02" }],
  [
    "day 30 of February in a leap year",
    { targetDueDay: 30 },
    "2028-01",
    "2027-08-10",
    { targetDate: "2028-03-01" },
  ],
  [
    "day 0, which counts as no day",
    { startDay: 0, targetDueDay: 0, endDay: 0 },
    "2026-04",
    TODAY,
    { startDay: 0, startDate: "2026-05-01", targetDate: null, endDate: null },
  ],
  ["day -1, which is in the month before", { endDay: -1 }, "2026-04", TODAY, { endDate: "2026-04-29" }],
  [
    "a last day, but no target day",
    { endDay: 11 },
    "2026-12",
    TODAY,
    { targetDate: null, endDate: "2027-01-11" },
  ],
])("calculates the dates of a period with %s", (_, days, key, today, expected) => {
  expect(periodOf({ frequency: "Monthly", ...days }, key, today)).toMatchObject(expected);
});

test("impossible days still give a valid date", () => {
  const period = periodOf({ frequency: "Yearly", endDay: 1e15, targetDueDay: -1e15 }, "2026");
  for (const date of [period?.endDate, period?.targetDate]) expect(date).toMatch(/^\d{4}-\d{2}-\d{2}$/);
});

test("an override replaces only the days that it contains", () => {
  const rule: Recurrence = { frequency: "Monthly", startDay: 2, targetDueDay: 5, endDay: 7 };
  const overrides = new Map([["2027-03", { targetDueDay: 25 }]]);
  const expected = { startDate: "2027-04-02", targetDate: "2027-04-25", endDate: "2027-04-07" };
  expect(periodOf(rule, "2027-03", TODAY, overrides)).toMatchObject(expected);
  expect(periodOf(rule, "2027-02", TODAY, overrides)).toMatchObject({ targetDate: "2027-03-05" });
});

test("formats dates and financial years, also after the end of a century", () => {
  const days = {
    "01": "1st",
    "02": "2nd",
    "03": "3rd",
    "04": "4th",
    "11": "11th",
    "12": "12th",
    "13": "13th",
  };
  for (const [day, expected] of Object.entries({
    ...days,
    "21": "21st",
    "22": "22nd",
    "23": "23rd",
    "30": "30th",
  })) {
    expect(formatDate(`2026-05-${day}`)).toBe(`May ${expected}, 2026`);
  }
  expect(fyLabel(2099)).toBe("FY 2099-00");
  expect(periodOf({ frequency: "Quarterly" }, "2099-Q1", "2099-04-01")?.periodLabel).toBe(
    "Q1 FY99-00 (Apr-Jun)",
  );
});

test.each([
  ["Monthly", "2026-07", "2026-08-01"],
  ["Monthly", "2027-03", "2027-04-01"],
  ["Quarterly", "2025-Q4", "2026-04-01"],
  ["Half Yearly", "2026-H1", "2026-10-01"],
  ["Yearly", "2024", "2025-04-01"],
  ["Monthly", "2026-Q1", undefined],
  ["Monthly", "2026-13", undefined],
  ["Yearly", "2026-04", undefined],
  ["-", "2026-04", undefined],
  ["Monthly", "", undefined],
] as const)("%s: the work for the period %s starts on %s", (frequency, key, startDate) => {
  expect(findPeriod({ frequency }, key)?.startDate).toBe(startDate);
});

test.each([
  ["Monthly", "2026-08-10", undefined, "2026-07"],
  ["Monthly", "2026-08-10", "2026-08-01", "2026-07"],
  ["Monthly", "2026-08-10", "2026-09-01", ""],
  ["Monthly", "2027-04-05", undefined, "2027-03"],
  ["Quarterly", "2027-04-30", undefined, "2026-Q4"],
  ["Yearly", "2027-04-01", undefined, "2026"],
  ["Yearly", "2027-05-01", undefined, ""],
] as const)(
  "%s on %s, with an enrolment since %s: %s is due this month",
  (frequency, today, activeFrom, keys) => {
    const due = periodsDueThisMonth({ frequency, targetDueDay: 20, activeFrom }, today);
    expect(due.map(({ key }) => key).join()).toBe(keys);
  },
);

test("work due on the 31st is also listed in shorter months", () => {
  const rule = { frequency: "Monthly", targetDueDay: 31 } as const;
  const keysOn = (today: string) => periodsToDoThisMonth(rule, today).map(({ key }) => key);
  expect([keysOn("2026-04-01"), keysOn("2026-05-01")]).toEqual([["2026-03"], ["2026-03", "2026-04"]]);
});

test("a yearly return due on 31 July can be worked on from May, and is late from August", () => {
  // Days are counted from 1 April, because a year's work is due from April.
  const rule = { frequency: "Yearly", startDay: 31, targetDueDay: 122 } as const;
  const [year] = periodsToDoThisMonth(rule, "2027-05-01");
  expect(year).toMatchObject({ startDate: "2027-05-01", targetDate: "2027-07-31", dueInLabel: "Jul 2027" });
  const months = ["04", "05", "06", "07", "08"].map((month) => `2027-${month}-15`);
  expect(months.map((day) => periodsToDoThisMonth(rule, day).length)).toEqual([0, 1, 1, 1, 0]);
  expect(months.map((day) => periodsDueThisMonth(rule, day).length)).toEqual([0, 0, 0, 1, 0]);
  expect(months.map((day) => isLatePeriod(year, day))).toEqual([false, false, false, false, true]);
  // For a client since June, the firm files the return that is due in July.
  expect(periodsToDoThisMonth({ ...rule, activeFrom: "2027-06-01" }, "2027-06-15")).toEqual([year]);
  expect(periodsToDoThisMonth({ ...rule, activeFrom: "2027-08-01" }, "2027-07-15")).toEqual([]);
});

test("a quarter due on 31 April counts for April, and without a target day the last day is the due date", () => {
  const onDay = (days: PeriodDays, activeFrom: string) =>
    periodsToDoThisMonth({ frequency: "Quarterly", ...days, activeFrom }, `${activeFrom}-17`).length;
  expect([onDay({ targetDueDay: 31 }, "2027-04"), onDay({ targetDueDay: 31 }, "2027-05")]).toEqual([1, 0]);
  expect([onDay({ endDay: 61 }, "2027-05"), onDay({ endDay: 61 }, "2027-06")]).toEqual([1, 0]);
});

test("a period without a target date is late after the month of its start date", () => {
  expect(isLatePeriod({ startDate: "2026-05-01" }, "2026-05-31")).toBe(false);
  expect(isLatePeriod({ startDate: "2026-05-31" }, "2026-06-01")).toBe(true);
  expect(isLatePeriod({ startDate: "2026-12-01" }, "2027-01-01")).toBe(true);
  expect(isLatePeriod({}, TODAY)).toBe(false);
});

test("enrolments get the due timing of their service", () => {
  const enrollments = ["a", "b", "c"].map((serviceId) => ({
    serviceId,
    dueTiming: "Within period" as const,
  }));
  const services = [{ id: "a", dueTiming: "After period ends" as const }, { id: "b" }];
  expect(withDueTimings(enrollments, services).map(({ dueTiming }) => dueTiming)).toEqual([
    "After period ends",
    undefined,
    undefined,
  ]);
});
