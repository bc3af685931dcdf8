/** The financial year of a date. It runs from 1 April to 31 March: 2026 is FY 2026-27. */
export function financialYearOf(day: string): number {
  const [year, month] = day.split("-").map(Number);
  return month >= 4 ? year : year - 1;
}

/** "FY 2026-27" for 2026. */
export const fyLabel = (year: number): string => `FY ${year}-${String((year + 1) % 100).padStart(2, "0")}`;
