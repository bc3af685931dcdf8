import { expect, test } from "vitest";
import type { ScheduleOverride, Service } from "@/contract/services";
import { initialValues } from "@/ui/records/fieldsFor";
import {
  changesSince,
  dayIn,
  heldOf,
  likeTheFirst,
  newServiceIn,
  overridesOf,
  periodsOf,
  serviceFormFields,
  touchedIn,
  withDay,
} from "./serviceForm";

const stored = {
  name: "TDS Payment",
  category: "TDS/TCS",
  frequency: "Monthly",
  isRecurring: true,
  dueTiming: "Within period",
  targetDueDay: 5,
  fee: 1500,
} as Service;
const fill = (service: Service) => initialValues(serviceFormFields, heldOf(service));
const form = fill(stored);
const before = heldOf(stored);

test("an update sends what the user changed, and one-time work has no terms of recurring one", () => {
  expect(changesSince(before, form)).toEqual({});
  expect(changesSince(before, { ...form, fee: 0, note: "New rates." })).toEqual({
    fee: 0,
    note: "New rates.",
  });
  // "No", and after that "Yes" again.
  const oneTime = { ...form, isRecurring: false };
  expect(changesSince(before, oneTime)).toEqual({ isRecurring: false, frequency: "-", dueTiming: null });
  expect(changesSince(before, { ...oneTime, isRecurring: true })).toEqual({});

  const registration = { ...stored, isRecurring: false, frequency: "-", dueTiming: undefined } as Service;
  expect(changesSince(heldOf(registration), fill(registration))).toEqual({});
  const quarterly = { ...fill(registration), isRecurring: true, frequency: "Quarterly" as const };
  expect(changesSince(heldOf(registration), quarterly)).toEqual({
    isRecurring: true,
    frequency: "Quarterly",
    dueTiming: "After period ends",
  });
  expect(newServiceIn(fill(registration))).toEqual({
    name: "TDS Payment",
    category: "TDS/TCS",
    frequency: "-",
    isRecurring: false,
    targetDueDay: 5,
    fee: 1500,
  });
});

const AUGUST = "2026-08-10";
/** The periods as they show once this is stored and that is typed, and what is sent of them. */
function periodsWith(stored: ScheduleOverride[], typed: Partial<typeof form>) {
  const values = { ...form, ...typed };
  const overrides = overridesOf(stored, values.days);
  const periods = periodsOf(values, overrides, AUGUST);
  return { values, periods, sent: touchedIn(values, periods, overrides) };
}

test("only periods that the user touched are saved, with what others did to them meanwhile", () => {
  const days = {
    "2026-05": { targetDueDay: 9 },
    "2026-06": { targetDueDay: null },
    "2025-05": { startDay: 3 },
  };
  const stored = [
    { periodKey: "2026-04", targetDueDay: 20 },
    { periodKey: "2026-05", targetDueDay: 8, endDay: 11 },
    { periodKey: "2026-06", targetDueDay: 21 },
  ];
  const { periods, sent } = periodsWith(stored, { days });
  // What was emptied is the service's again.
  expect(periods.slice(0, 3).map(({ targetDate }) => targetDate)).toEqual([
    "2026-04-20",
    "2026-05-09",
    "2026-06-05",
  ]);
  expect(sent).toEqual([{ periodKey: "2026-05", targetDueDay: 9, endDay: 11 }, { periodKey: "2026-06" }]);
  expect(periodsWith(stored, { days, isRecurring: false }).periods).toEqual([]);
});

test("all periods take the first one's days", () => {
  const stored = [{ periodKey: "2026-07", startDay: 4, targetDueDay: 21, endDay: 30 }];
  const applied = (days: typeof form.days) => {
    const { values, periods } = periodsWith(stored, { days });
    const { sent } = periodsWith(stored, likeTheFirst(values, periods, before));
    expect(sent).toHaveLength(12);
    return new Set(sent.map(({ periodKey, ...given }) => JSON.stringify(given)));
  };
  expect(applied({})).toEqual(new Set(['{"startDay":1,"targetDueDay":5}']));
  expect(applied({ "2026-04": { targetDueDay: null, endDay: 9 } })).toEqual(
    new Set(['{"startDay":1,"endDay":9}']),
  );
});

/** The form after target days were typed into periods, one after the other. */
function typeDays(values: typeof form, typed: Record<string, string>, stored: ScheduleOverride[] = []) {
  let now = values;
  for (const [key, day] of Object.entries(typed)) {
    const { periods } = periodsWith(stored, now);
    now = { ...now, ...withDay(now, periods, { key, name: "targetDueDay", typed: day }, before, stored) };
  }
  return now;
}

test("a day that is emptied in every period is gone from the service, until it is typed again", () => {
  const yearly = { ...form, frequency: "Yearly" as const };
  const emptied = typeDays(yearly, { "2026": "" });
  expect(changesSince(yearly, emptied)).toEqual({ targetDueDay: null });
  expect(periodsWith([], emptied).periods[0].targetDate).toBeNull();
  expect(changesSince(yearly, typeDays(emptied, { "2026": "7" }))).toEqual({});

  expect(changesSince(before, typeDays(form, { "2026-04": "" }))).toEqual({});
});

test("days that are typed back don't count as typed", () => {
  const stored = [{ periodKey: "2026-05", startDay: 3, targetDueDay: 9 }];
  const typed = typeDays(form, { "2026-04": "6", "2026-05": "" }, stored);
  expect(typed.days).toEqual({ "2026-04": { targetDueDay: 6 }, "2026-05": { targetDueDay: null } });
  expect(typeDays(typed, { "2026-05": "9", "2026-04": "5" }, stored)).toEqual(form);

  // A save without an answer may have stored the 6th.
  const { periods } = periodsWith([], typed);
  const april = { key: "2026-04", name: "targetDueDay", typed: "5" } as const;
  const { days } = withDay({ ...form, days: { "2026-04": { targetDueDay: 6 } } }, periods, april, before);
  expect(days).toEqual({ "2026-04": { targetDueDay: 5 } });
});

test("a typed day is one that the period can be due on", () => {
  expect(["7", "0", "45", "a3", "x", ""].map((typed) => dayIn(typed, 31))).toEqual([7, 1, 31, 3, null, null]);
});
