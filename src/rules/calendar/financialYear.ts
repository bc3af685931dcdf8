/** The financial year that a day falls in: 1 April to 31 March, named by its first year. */
export function financialYearOf(day: string): number {
  const [year, month] = day.split("-").map(Number);
  return month >= 4 ? year : year - 1;
}

/** "FY 2026-27" */
export const fyLabel = (year: number): string => `FY ${year}-${String((year + 1) % 100).padStart(2, "0")}`;
