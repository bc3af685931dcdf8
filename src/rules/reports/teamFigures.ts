const rounded = (value: number, decimals: number) => Math.round(value * 10 ** decimals) / 10 ** decimals;

/** Added up without the drift of decimals. */
export const sumHours = (rows: readonly { totalHours: number }[]): number =>
  rounded(
    rows.reduce((sum, { totalHours }) => sum + totalHours, 0),
    2,
  );

/** Of so many, 0 where there are none. */
export const average = (sum: number, count: number, decimals: number): number =>
  count > 0 ? rounded(sum / count, decimals) : 0;

/** Whoever has no salary is left out of the average. */
export function salaryFigures(rows: readonly { monthlySalary: number | null }[]) {
  const salaries = rows.flatMap(({ monthlySalary }) => monthlySalary ?? []);
  const total = salaries.reduce((sum, salary) => sum + salary, 0);
  return { total, average: average(total, salaries.length, 2) };
}
