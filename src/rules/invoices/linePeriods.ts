import { financialYearOf, fyLabel } from "@/rules/calendar/financialYear";
import { formatMonthKey } from "@/rules/services/schedule";

export const LINE_FREQUENCIES = ["One-Time", "Monthly", "Quarterly", "Half Yearly", "Yearly"] as const;

const twoDigits = (number: number) => String(number).padStart(2, "0");

/** The periods of a financial year that an invoice line can be for. Each option's value is the period's key. */
export function periodOptionsFor(year: number, frequency: string) {
  const nextYear = year + 1;
  const createOption = (name: string, months: string) => ({
    value: `${year}-${name}`,
    label: `${name} (${months})`,
  });
  switch (frequency) {
    case "One-Time":
      return [{ value: "N/A", label: "N/A - One-Time" }];
    case "Yearly":
      return [{ value: String(year), label: fyLabel(year) }];
    case "Half Yearly":
      return [createOption("H1", `Apr-Sep ${year}`), createOption("H2", `Oct ${year}-Mar ${nextYear}`)];
    case "Quarterly":
      return [
        createOption("Q1", `Apr-Jun ${year}`),
        createOption("Q2", `Jul-Sep ${year}`),
        createOption("Q3", `Oct-Dec ${year}`),
        createOption("Q4", `Jan-Mar ${nextYear}`),
      ];
    default:
      return Array.from({ length: 12 }, (_, index) => {
        const value = `${index < 9 ? year : nextYear}-${twoDigits(((3 + index) % 12) + 1)}`;
        return { value, label: formatMonthKey(value) };
      });
  }
}

/** The financial year of a period. Undefined for one-time work, which has no period. */
export function financialYearOfPeriod(key = ""): number | undefined {
  if (/^\d{4}-\d{2}$/.test(key)) return financialYearOf(`${key}-01`);
  return /^\d{4}/.test(key) ? Number(key.slice(0, 4)) : undefined;
}

/** The frequency of a service, from the key of one of its periods. An invoice line only stores the key. */
export function frequencyOfPeriod(key = ""): string {
  if (/^\d{4}-\d{2}$/.test(key)) return "Monthly";
  if (/^\d{4}-Q\d$/.test(key)) return "Quarterly";
  if (/^\d{4}-H\d$/.test(key)) return "Half Yearly";
  return /^\d{4}$/.test(key) ? "Yearly" : "One-Time";
}

/** The financial years around today's, and the one that is selected already. */
export function yearOptionsFor(year: number, today: string) {
  const current = financialYearOf(today);
  const defaultYears = Array.from({ length: 7 }, (_, index) => current - 3 + index);
  const years = defaultYears.includes(year)
    ? defaultYears
    : [...defaultYears, year].sort((one, other) => one - other);
  return years.map((each) => ({ value: String(each), label: fyLabel(each) }));
}
