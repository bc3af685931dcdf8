import { financialYearOf, fyLabel } from "@/rules/calendar/financialYear";
import { formatMonthKey } from "@/rules/services/schedule";

export const LINE_FREQUENCIES = ["One-Time", "Monthly", "Quarterly", "Half Yearly", "Yearly"] as const;

const twoDigits = (number: number) => String(number).padStart(2, "0");

/** The periods of a financial year that a line may bill. What it holds is the option's value. */
export function periodOptionsFor(year: number, frequency: string) {
  const next = year + 1;
  const part = (name: string, months: string) => ({ value: `${year}-${name}`, label: `${name} (${months})` });
  switch (frequency) {
    case "One-Time":
      return [{ value: "N/A", label: "N/A - One-Time" }];
    case "Yearly":
      return [{ value: String(year), label: fyLabel(year) }];
    case "Half Yearly":
      return [part("H1", `Apr-Sep ${year}`), part("H2", `Oct ${year}-Mar ${next}`)];
    case "Quarterly":
      return [
        part("Q1", `Apr-Jun ${year}`),
        part("Q2", `Jul-Sep ${year}`),
        part("Q3", `Oct-Dec ${year}`),
        part("Q4", `Jan-Mar ${next}`),
      ];
    default:
      return Array.from({ length: 12 }, (_, index) => {
        const value = `${index < 9 ? year : next}-${twoDigits(((3 + index) % 12) + 1)}`;
        return { value, label: formatMonthKey(value) };
      });
  }
}

/** The financial year that a period lies in. Work done once lies in none. */
export function financialYearOfPeriod(key = ""): number | undefined {
  if (/^\d{4}-\d{2}$/.test(key)) return financialYearOf(`${key}-01`);
  return /^\d{4}/.test(key) ? Number(key.slice(0, 4)) : undefined;
}

/** How often a period comes round, by how it is called: tasks bring theirs without saying so. */
export function frequencyOfPeriod(key = ""): string {
  if (/^\d{4}-\d{2}$/.test(key)) return "Monthly";
  if (/^\d{4}-Q\d$/.test(key)) return "Quarterly";
  if (/^\d{4}-H\d$/.test(key)) return "Half Yearly";
  return /^\d{4}$/.test(key) ? "Yearly" : "One-Time";
}

/** The financial years around today's, and the line's own. */
export function yearOptionsFor(year: number, today: string) {
  const current = financialYearOf(today);
  const offered = Array.from({ length: 7 }, (_, index) => current - 3 + index);
  const years = offered.includes(year) ? offered : [...offered, year].sort((one, other) => one - other);
  return years.map((each) => ({ value: String(each), label: fyLabel(each) }));
}
