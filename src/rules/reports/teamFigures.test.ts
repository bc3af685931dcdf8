import { expect, test } from "vitest";
import { average, salaryFigures, sumHours } from "./teamFigures";

test("averages are rounded, and are 0 without any values", () => {
  expect([average(41, 2, 1), average(61, 3, 1), average(0, 0, 1)]).toEqual([20.5, 20.3, 0]);
  expect(sumHours([{ totalHours: 0.1 }, { totalHours: 0.2 }])).toBe(0.3);
});

test("the average salary includes salaries of 0, but not missing ones", () => {
  const figures = (...salaries: (number | null)[]) =>
    salaryFigures(salaries.map((monthlySalary) => ({ monthlySalary })));
  expect(figures(30_000, null, 20_000)).toEqual({ total: 50_000, average: 25_000 });
  expect(figures(30_000, 0)).toEqual({ total: 30_000, average: 15_000 });
  expect(figures(null)).toEqual({ total: 0, average: 0 });
});
