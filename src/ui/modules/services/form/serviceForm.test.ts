import { expect, test } from "vitest";
import type { Service } from "@/contract/services";
import { valuesOf } from "@/ui/records/fieldsFor";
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
} from "./serviceForm";

const TODAY = "2026-08-10";
const stored = {
  name: "TDS Payment",
  category: "TDS/TCS",
  frequency: "Monthly",
  isRecurring: true,
  dueTiming: "Within period",
  targetDueDay: 5,
  fee: 1500,
} as Service;
const fill = (service: Service) => valuesOf(serviceFormFields, heldOf(service));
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

test("only periods that the user touched are saved, and a day that he emptied is the service's again", () => {
  const days = {
    "2026-05": { targetDueDay: 9 },
    "2026-06": { targetDueDay: null },
    "2025-05": { startDay: 3 },
  };
  const touched = { ...form, days };
  const overrides = overridesOf(
    [
      { periodKey: "2026-04", targetDueDay: 20 },
      { periodKey: "2026-06", targetDueDay: 21 },
    ],
    days,
  );
  const periods = periodsOf(touched, overrides, TODAY);
  expect(periods.slice(0, 3).map(({ targetDate }) => targetDate)).toEqual([
    "2026-04-20",
    "2026-05-09",
    "2026-06-05",
  ]);
  expect(touchedIn(touched, periods)).toEqual([
    { periodKey: "2026-05", targetDueDay: 9 },
    { periodKey: "2026-06" },
  ]);
  expect(periodsOf({ ...form, isRecurring: false }, overrides, TODAY)).toEqual([]);
});

test("all periods take the first one's days, and lose what was emptied there", () => {
  const applied = (days: typeof form.days) => {
    const touched = { ...form, days };
    const overrides = overridesOf([{ periodKey: "2026-07", targetDueDay: 21 }], days);
    const next = { ...touched, ...likeTheFirst(touched, periodsOf(touched, overrides, TODAY), overrides) };
    const periods = periodsOf(next, overridesOf([], next.days), TODAY);
    return [changesSince(before, next), new Set(periods.map(({ targetDueDay }) => targetDueDay))];
  };
  expect(applied({})).toEqual([{}, new Set([5])]);
  // What nobody typed is still the service's, what somebody emptied isn't.
  expect(applied({ "2026-04": { endDay: 9 } })).toEqual([{}, new Set([5])]);
  expect(applied({ "2026-04": { targetDueDay: null } })).toEqual([
    { targetDueDay: null },
    new Set([undefined]),
  ]);
});

test("a typed day is one that a month has", () => {
  expect(["7", "0", "45", "a3", "x", ""].map(dayIn)).toEqual([7, 1, 31, 3, null, null]);
});
