const roundTo = (value: number, decimals: number) => Math.round(value * 10 ** decimals) / 10 ** decimals;

/** Adds hours, and removes the rounding errors of floating-point numbers. */
export const sumHours = (rows: readonly { totalHours: number }[]): number =>
  roundTo(
    rows.reduce((sum, { totalHours }) => sum + totalHours, 0),
    2,
  );

export const average = (sum: number, count: number, decimals: number): number =>
  count > 0 ? roundTo(sum / count, decimals) : 0;

/** The average only includes staff members with a salary. */
export function salaryFigures(rows: readonly { monthlySalary: number | null }[]) {
  const salaries = rows.flatMap(({ monthlySalary }) => monthlySalary ?? []);
  const total = salaries.reduce((sum, salary) => sum + salary, 0);
  return { total, average: average(total, salaries.length, 2) };
}
