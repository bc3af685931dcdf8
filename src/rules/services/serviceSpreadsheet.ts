import { serviceDifficulties, serviceDueTimings, serviceFrequencies } from "@/contract/constants/services";
import type { Input } from "@/contract/registry";
import type { Service } from "@/contract/services";
import type { Column } from "@/rules/imports/columns";
import type { Row } from "@/rules/imports/readSheet";
import { maxPeriodDay, type PeriodDayField, type PeriodDays } from "./schedule";
import { parseTaxPercent } from "./taxRate";

type NewService = Input<"services.create">;

/** The columns of exported and imported service lists. */
const COLUMNS: (Column & { field: keyof Service })[] = [
  {
    heading: "Service Name",
    field: "name",
    aliases: ["Service", "Name of Service", "Name"],
    isRequired: true,
  },
  { heading: "Category", field: "category", aliases: ["Service Category"], isRequired: true },
  { heading: "Frequency", field: "frequency", aliases: ["Periodicity"] },
  { heading: "Recurring", field: "isRecurring", aliases: ["Is Recurring"] },
  { heading: "Due Timing", field: "dueTiming" },
  { heading: "Difficulty Level", field: "difficulty", aliases: ["Difficulty"] },
  { heading: "Description", field: "description", aliases: ["Description (max 50 chars)"] },
  { heading: "Start Day", field: "startDay" },
  { heading: "Target Due Day", field: "targetDueDay", aliases: ["Target Day"] },
  { heading: "End Day", field: "endDay", aliases: ["End Day (Due)", "Due Day"] },
  {
    heading: "Professional Fee",
    field: "fee",
    aliases: ["Professional Fee (Rs)", "Fee", "Fee (Rs)", "Service Fee", "Professional Charges", "Price"],
  },
  { heading: "Tax Rate", field: "taxRate", aliases: ["Tax", "GST", "GST Rate"] },
  {
    heading: "SAC Code",
    field: "sacCode",
    aliases: ["SAC", "HSN Code", "HSN", "HSN/SAC", "SAC/HSN", "HSN/SAC Code"],
  },
  { heading: "Exemption Reason", field: "exemptionReason" },
  {
    heading: "Out of Pocket Expenses",
    field: "oopExpenses",
    aliases: ["OOP Expenses", "Out of Pocket", "OPE"],
  },
  { heading: "Maximum Budget", field: "maxBudget", aliases: ["Max Budget", "Budget"] },
  { heading: "TAT - in Days", field: "tatDays", aliases: ["TAT Days", "TAT"] },
  { heading: "TAT - in Hrs (00:00)", field: "tatHours", aliases: ["TAT - in Hrs", "TAT Hrs", "TAT Hours"] },
  { heading: "Status", field: "status" },
];

/** An import has no status, because new services are always active. */
export const serviceImportColumns = COLUMNS.filter(({ field }) => field !== "status");

export function serviceToExportRow(service: Service) {
  const shown = {
    ...service,
    frequency: service.frequency === "-" ? undefined : service.frequency,
    isRecurring: service.isRecurring ? "Yes" : "No",
  };
  return Object.fromEntries(
    COLUMNS.map(({ heading, field }) => [heading, shown[field] as string | number | undefined]),
  );
}

const cellText = (cell: Row[string]) => String(cell ?? "").trim() || undefined;

const findValue = <const Values extends readonly string[]>(values: Values, text: string | undefined) =>
  values.find((value) => value === text) as Values[number] | undefined;

/**
 * Matches amounts such as "₹1,50,000", "Rs. 2,500.50/-" and "900 INR". Excel writes "?" instead of "₹" into simple
 * CSV files.
 */
const RUPEES = /^(?:[₹?]|rs\.?|inr)?\s*(\d+|\d{1,3}(?:,\d{2,3})*,\d{3})(\.\d*)?\s*(?:\/-|rs\.?|inr)?$/i;
/** Accounting formats in spreadsheets show 0 as a dash. */
const ZERO = /^[₹?]?\s*-$/;
const MINUTES_A_DAY = 24 * 60;
const AMOUNT_HEADINGS = {
  fee: "Professional Fee",
  oopExpenses: "Out of Pocket Expenses",
  maxBudget: "Maximum Budget",
};

const DAY_HEADINGS: Record<PeriodDayField, string> = {
  startDay: "Start Day",
  targetDueDay: "Target Due Day",
  endDay: "End Day",
};

/** Reads a day such as "7" or "7th". */
function parseDay(text: string, lastDay: number): number | undefined {
  const day = Number(/^(\d{1,3})\s*(?:st|nd|rd|th)?$/i.exec(text)?.[1]);
  return day >= 1 && day <= lastDay ? day : undefined;
}

/** Returns undefined if the cell contains no amount. */
function parseAmount(cell: Row[string]): number | undefined {
  if (typeof cell === "number") return cell;
  const text = String(cell).trim();
  if (ZERO.test(text)) return 0;
  const [, rupees, paise = ""] = RUPEES.exec(text) ?? [];
  return rupees ? Number(rupees.replaceAll(",", "") + paise) : undefined;
}

/** Spreadsheets store a time as a part of a day: 0.5 is 12:00. */
const formatHours = (cell: Row[string]) =>
  typeof cell === "number" && cell < 1
    ? new Date(Math.round(cell * MINUTES_A_DAY) * 60_000).toISOString().slice(11, 16)
    : cell;

/** Converts a row into a new service, or explains why it can't be imported. */
export function mapRow(row: Row, rowNumber: number) {
  const getText = (heading: string) => cellText(row[heading]);
  const name = getText("Service Name");
  if (!name) return { rowNumber, error: "Missing Service Name." };
  const category = getText("Category");
  if (!category) return { rowNumber, error: "Missing Category." };
  const frequencyText = getText("Frequency");
  const frequency = frequencyText ? findValue(serviceFrequencies, frequencyText) : "-";
  if (!frequency || frequencyText === "-")
    return { rowNumber, error: `Unrecognized frequency "${frequencyText}".` };
  const recurringText = getText("Recurring")?.toLowerCase();
  // Without a frequency, a recurring service would never be due.
  if (!frequencyText && recurringText === "yes")
    return { rowNumber, error: "Missing Frequency of a recurring service." };
  const amounts: Partial<Record<keyof typeof AMOUNT_HEADINGS, number>> = {};
  for (const [field, header] of Object.entries(AMOUNT_HEADINGS)) {
    const text = getText(header);
    if (!text) continue;
    const amount = parseAmount(row[header]);
    // An unreadable fee must not become 0, because the service would be billed for nothing.
    if (amount === undefined)
      return { rowNumber, error: `Unreadable ${header} "${text}" — use 2500 or 2,500.` };
    amounts[field as keyof typeof AMOUNT_HEADINGS] = amount;
  }

  // One-time work has no periods, so its due timing is ignored. For other work, a wrong timing would move all due
  // dates.
  const dueTimingText = getText("Due Timing");
  const dueTiming = findValue(serviceDueTimings, dueTimingText);
  if (dueTimingText && !dueTiming && frequency !== "-") {
    const allowedValues = serviceDueTimings.map((each) => `"${each}"`).join(" or ");
    return { rowNumber, error: `Unrecognized due timing "${dueTimingText}" — use ${allowedValues}.` };
  }
  const days: PeriodDays = {};
  const lastDay = maxPeriodDay(frequency);
  for (const [field, header] of Object.entries(DAY_HEADINGS)) {
    const text = getText(header);
    if (!text) continue;
    const day = parseDay(text, lastDay);
    if (!day && frequency !== "-")
      return { rowNumber, error: `Unreadable ${header} "${text}" — use a day from 1 to ${lastDay}.` };
    days[field as PeriodDayField] = day;
  }

  const taxText = getText("Tax Rate");
  const percent = parseTaxPercent(taxText ?? "");
  // Without a tax rate, the firm would bill without GST.
  if (taxText && percent === undefined && /\d|^(y|yes|true|applicable|taxable)$/i.test(taxText))
    return { rowNumber, error: `Unreadable Tax Rate "${taxText}" — use 18%.` };
  const daysText = getText("TAT - in Days");
  const [, tatDays] = /^(\d+)\s*(?:days?)?$/i.exec(daysText ?? "") ?? [];
  if (daysText && !tatDays && /\d/.test(daysText))
    return { rowNumber, error: `Unreadable TAT - in Days "${daysText}" — use a whole number.` };

  const input: NewService = {
    name,
    category,
    frequency,
    difficulty: findValue(serviceDifficulties, getText("Difficulty Level")),
    isRecurring: frequencyText !== undefined && !["no", "n", "false"].includes(recurringText ?? ""),
    description: getText("Description"),
    dueTiming,
    ...days,
    fee: amounts.fee ?? 0,
    taxRate: taxText && /^[\d.,]+$/.test(taxText) ? `${percent}%` : taxText,
    sacCode: getText("SAC Code"),
    exemptionReason: getText("Exemption Reason"),
    oopExpenses: amounts.oopExpenses,
    maxBudget: amounts.maxBudget,
    tatDays: tatDays ? Number(tatDays) : undefined,
    tatHours: cellText(formatHours(row["TAT - in Hrs (00:00)"])),
  };
  return { rowNumber, input };
}
