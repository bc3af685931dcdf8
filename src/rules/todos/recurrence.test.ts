import { expect, test } from "vitest";
import type { TodoRecurrence } from "@/contract/todos";
import { nextDueDate, nextStartDate } from "./recurrence";

const monthly: TodoRecurrence = {
  enabled: true,
  frequency: "monthly",
  startDay: 31,
  endsType: "never",
  endsDate: null,
  endsCount: null,
};

test.each<[due: string, recurrence: Partial<TodoRecurrence>, next: string | undefined]>([
  ["2027-01-31", {}, "2027-02-28"],
  ["2027-02-28", {}, "2027-03-31"],
  ["2027-12-05", {}, "2028-01-31"],
  ["2028-02-29", { startDay: null }, "2028-03-29"],
  ["2027-11-30", { frequency: "quarterly" }, "2028-02-29"],
  ["2027-08-31", { frequency: "half_yearly" }, "2028-02-29"],
  ["2028-02-29", { frequency: "yearly", startDay: 29 }, "2029-02-28"],
  ["2027-01-31", { frequency: "every_2_years" }, "2029-01-31"],
  ["2027-01-31", { frequency: "every_3_years", startDay: 1 }, "2030-01-01"],
  ["2027-12-31", { frequency: "daily" }, "2028-01-01"],
  ["2027-02-25", { frequency: "weekly" }, "2027-03-04"],
  ["2027-01-31", { endsType: "on_date", endsDate: "2027-02-28" }, "2027-02-28"],
  ["2027-01-31", { endsType: "on_date", endsDate: "2027-02-27" }, undefined],
  ["2027-01-31", { endsType: "on_date" }, "2027-02-28"],
  ["2027-01-31", { endsType: "after_n", endsCount: 3 }, "2027-02-28"],
  ["2027-01-31", { endsType: "after_n", endsCount: 2 }, undefined],
  ["2027-01-31", { enabled: false }, undefined],
])("after the second occurrence, due on %s, a to-do with %o is next due on %s", (due, recurrence, next) => {
  expect(nextDueDate({ ...monthly, ...recurrence }, due, 2)).toBe(next);
});

test.each([
  ["2027-01-10", 15, "2027-01-15"],
  ["2027-01-10", 10, "2027-02-10"],
  ["2027-12-10", 5, "2028-01-05"],
  ["2027-04-29", 31, "2027-04-30"],
  ["2027-04-30", 31, "2027-05-31"],
  ["2028-01-31", 31, "2028-02-29"],
])("on %s, the next date with start day %i is %s", (today, startDay, next) => {
  expect(nextStartDate(startDay, today)).toBe(next);
});
