import { expect, test } from "vitest";
import type { ScheduleOverride, Service } from "@/contract/services";
import { initialValues } from "@/ui/records/fieldsFor";
import {
  changedServiceFields,
  changePeriodDay,
  copyFirstPeriodToAll,
  createPeriods,
  formValuesFromService,
  getEditedOverrides,
  mergeOverrides,
  newServiceInput,
  parseDay,
  serviceFormFields,
} from "./serviceForm";

const storedService = {
  name: "TDS Payment",
  category: "TDS/TCS",
  frequency: "Monthly",
  isRecurring: true,
  dueTiming: "Within period",
  targetDueDay: 5,
  fee: 1500,
} as Service;
const createForm = (service: Service) => initialValues(serviceFormFields, formValuesFromService(service));
const form = createForm(storedService);
const before = formValuesFromService(storedService);

test("an update contains only changed fields, and a one-time service has no frequency and due timing", () => {
  expect(changedServiceFields(before, form)).toEqual({});
  expect(changedServiceFields(before, { ...form, fee: 0, note: "New rates." })).toEqual({
    fee: 0,
    note: "New rates.",
  });
  // The user makes the service a one-time service, and then recurring again.
  const oneTime = { ...form, isRecurring: false };
  expect(changedServiceFields(before, oneTime)).toEqual({
    isRecurring: false,
    frequency: "-",
    dueTiming: null,
  });
  expect(changedServiceFields(before, { ...oneTime, isRecurring: true })).toEqual({});

  const oneTimeService = {
    ...storedService,
    isRecurring: false,
    frequency: "-",
    dueTiming: undefined,
  } as Service;
  expect(changedServiceFields(formValuesFromService(oneTimeService), createForm(oneTimeService))).toEqual({});
  const quarterly = { ...createForm(oneTimeService), isRecurring: true, frequency: "Quarterly" as const };
  expect(changedServiceFields(formValuesFromService(oneTimeService), quarterly)).toEqual({
    isRecurring: true,
    frequency: "Quarterly",
    dueTiming: "After period ends",
  });
  expect(newServiceInput(createForm(oneTimeService))).toEqual({
    name: "TDS Payment",
    category: "TDS/TCS",
    frequency: "-",
    isRecurring: false,
    targetDueDay: 5,
    fee: 1500,
  });
});

const AUGUST = "2026-08-10";
/** Returns the periods that the changed form shows, and the overrides that it saves. */
function createPeriodsAndUpdate(storedOverrides: ScheduleOverride[], changes: Partial<typeof form>) {
  const values = { ...form, ...changes };
  const overrides = mergeOverrides(storedOverrides, values.enteredDays);
  const periods = createPeriods(values, overrides, AUGUST);
  return { values, periods, update: getEditedOverrides(values, periods, overrides) };
}

test("only periods that the user has edited are saved, together with their other stored days", () => {
  const enteredDays = {
    "2026-05": { targetDueDay: 9 },
    "2026-06": { targetDueDay: null },
    "2025-05": { startDay: 3 },
  };
  const stored = [
    { periodKey: "2026-04", targetDueDay: 20 },
    { periodKey: "2026-05", targetDueDay: 8, endDay: 11 },
    { periodKey: "2026-06", targetDueDay: 21 },
  ];
  const { periods, update } = createPeriodsAndUpdate(stored, { enteredDays });
  // In June, the user has emptied the target day, so the service's day applies again.
  expect(periods.slice(0, 3).map(({ targetDate }) => targetDate)).toEqual([
    "2026-04-20",
    "2026-05-09",
    "2026-06-05",
  ]);
  expect(update).toEqual([{ periodKey: "2026-05", targetDueDay: 9, endDay: 11 }, { periodKey: "2026-06" }]);
  expect(createPeriodsAndUpdate(stored, { enteredDays, isRecurring: false }).periods).toEqual([]);
});

test("the days of the first period can be copied to all periods", () => {
  const stored = [{ periodKey: "2026-07", startDay: 4, targetDueDay: 21, endDay: 30 }];
  const applyFirstPeriod = (enteredDays: typeof form.enteredDays) => {
    const { values, periods } = createPeriodsAndUpdate(stored, { enteredDays });
    const { update } = createPeriodsAndUpdate(stored, copyFirstPeriodToAll(values, periods, before));
    expect(update).toHaveLength(12);
    return new Set(update.map(({ periodKey, ...days }) => JSON.stringify(days)));
  };
  expect(applyFirstPeriod({})).toEqual(new Set(['{"startDay":1,"targetDueDay":5}']));
  expect(applyFirstPeriod({ "2026-04": { targetDueDay: null, endDay: 9 } })).toEqual(
    new Set(['{"startDay":1,"endDay":9}']),
  );
});

/** Enters target days by the period's key, one after the other. */
function typeDays(
  values: typeof form,
  dayByPeriod: Record<string, string>,
  storedOverrides: ScheduleOverride[] = [],
) {
  let current = values;
  for (const [key, day] of Object.entries(dayByPeriod)) {
    const { periods } = createPeriodsAndUpdate(storedOverrides, current);
    current = {
      ...current,
      ...changePeriodDay(current, periods, { key, name: "targetDueDay", text: day }, before, storedOverrides),
    };
  }
  return current;
}

test("a day that is emptied in all periods is also removed from the service, until it is entered again", () => {
  const yearly = { ...form, frequency: "Yearly" as const };
  const emptied = typeDays(yearly, { "2026": "" });
  expect(changedServiceFields(yearly, emptied)).toEqual({ targetDueDay: null });
  expect(createPeriodsAndUpdate([], emptied).periods[0].targetDate).toBeNull();
  expect(changedServiceFields(yearly, typeDays(emptied, { "2026": "7" }))).toEqual({});

  expect(changedServiceFields(before, typeDays(form, { "2026-04": "" }))).toEqual({});
});

test("days that are changed back to the stored ones don't count as changes", () => {
  const stored = [{ periodKey: "2026-05", startDay: 3, targetDueDay: 9 }];
  const editedForm = typeDays(form, { "2026-04": "6", "2026-05": "" }, stored);
  expect(editedForm.enteredDays).toEqual({
    "2026-04": { targetDueDay: 6 },
    "2026-05": { targetDueDay: null },
  });
  expect(typeDays(editedForm, { "2026-05": "9", "2026-04": "5" }, stored)).toEqual(form);
  // In June, only the start day differs from the service's days. July has no target day.
  const partlyStored = [
    { periodKey: "2026-06", startDay: 3 },
    { periodKey: "2026-07", targetDueDay: 0 },
  ];
  const changed = typeDays(form, { "2026-06": "9", "2026-07": "9" }, partlyStored);
  expect(typeDays(changed, { "2026-06": "5", "2026-07": "" }, partlyStored)).toEqual(form);

  // After a save without an answer, day 6 may be stored, so day 5 must be saved again.
  const { periods } = createPeriodsAndUpdate([], editedForm);
  const april = { key: "2026-04", name: "targetDueDay", text: "5" } as const;
  const { enteredDays } = changePeriodDay(
    { ...form, enteredDays: { "2026-04": { targetDueDay: 6 } } },
    periods,
    april,
    before,
  );
  expect(enteredDays).toEqual({ "2026-04": { targetDueDay: 5 } });
});

test("an entered day is limited to the days from 1 to the maximum", () => {
  expect(["7", "0", "45", "a3", "x", ""].map((typed) => parseDay(typed, 31))).toEqual([
    7,
    1,
    31,
    3,
    null,
    null,
  ]);
});
