import { serviceDifficulties, serviceDueTimings, serviceFrequencies } from "@/contract/choices/services";
import type { Input } from "@/contract/registry";
import type { Service } from "@/contract/services";
import { type DayName, lastDayFor, type PeriodDays } from "./schedule";

type NewService = Input<"services.create">;
type Row = Record<string, string | number | boolean | undefined>;

/** The columns of the catalogue's spreadsheet. An exported one can be imported again. */
const COLUMNS: [header: string, field: keyof Service][] = [
  ["Service Name", "name"],
  ["Category", "category"],
  ["Frequency", "frequency"],
  ["Recurring", "isRecurring"],
  ["Due Timing", "dueTiming"],
  ["Difficulty Level", "difficulty"],
  ["Description", "description"],
  ["Start Day", "startDay"],
  ["Target Due Day", "targetDueDay"],
  ["End Day", "endDay"],
  ["Professional Fee", "fee"],
  ["Tax Rate", "taxRate"],
  ["SAC Code", "sacCode"],
  ["Exemption Reason", "exemptionReason"],
  ["Out of Pocket Expenses", "oopExpenses"],
  ["Maximum Budget", "maxBudget"],
  ["TAT - in Days", "tatDays"],
  ["TAT - in Hrs (00:00)", "tatHours"],
  ["Status", "status"],
];

export const headerOf = (field: string) => COLUMNS.find(([, name]) => name === field)?.[0];

export function serviceToExportRow(service: Service) {
  const shown = {
    ...service,
    frequency: service.frequency === "-" ? undefined : service.frequency,
    isRecurring: service.isRecurring ? "Yes" : "No",
  };
  return Object.fromEntries(
    COLUMNS.map(([header, field]) => [header, shown[field] as string | number | undefined]),
  );
}

const textOf = (cell: Row[string]) => String(cell ?? "").trim() || undefined;

const oneOf = <const Values extends readonly string[]>(values: Values, text: string | undefined) =>
  values.find((value) => value === text) as Values[number] | undefined;

/** Spreadsheets keep a cell that shows 18% as 0.18. */
const percentOf = (rate: number) => `${rate < 1 ? Number((rate * 100).toFixed(4)) : rate}%`;

/** "₹1,50,000", "Rs. 2,500.50/-" and "900 INR". */
const RUPEES = /^(?:₹|rs\.?|inr)?\s*(\d+|\d{1,3}(?:,\d{2,3})*,\d{3})(\.\d*)?\s*(?:\/-|rs\.?|inr)?$/i;
/** How accountants' formats show 0. */
const DASH = /^₹?\s*-$/;
const MINUTES_A_DAY = 24 * 60;
const AMOUNTS = {
  fee: "Professional Fee",
  oopExpenses: "Out of Pocket Expenses",
  maxBudget: "Maximum Budget",
};

const DAYS: Record<DayName, string> = {
  startDay: "Start Day",
  targetDueDay: "Target Due Day",
  endDay: "End Day",
};

/** "7" or "7th" */
function dayIn(written: string, lastDay: number): number | undefined {
  const day = Number(/^(\d{1,3})\s*(?:st|nd|rd|th)?$/i.exec(written)?.[1]);
  return day >= 1 && day <= lastDay ? day : undefined;
}

/** No number where none can be read. */
function amountIn(cell: Row[string]): number | undefined {
  if (typeof cell === "number") return cell;
  const written = String(cell).trim();
  if (DASH.test(written)) return 0;
  const [, rupees, paise = ""] = RUPEES.exec(written) ?? [];
  return rupees ? Number(rupees.replaceAll(",", "") + paise) : undefined;
}

/** Spreadsheets keep a time as its part of the day. */
const hoursIn = (cell: Row[string]) =>
  typeof cell === "number" && cell < 1
    ? new Date(Math.round(cell * MINUTES_A_DAY) * 60_000).toISOString().slice(11, 16)
    : cell;

/** The service that a row makes, or why it makes none. */
export function mapRow(row: Row, rowNumber: number) {
  const textIn = (...headers: string[]) => headers.map((header) => textOf(row[header])).find(Boolean);
  /** What can't be read as a number counts as missing. */
  const numberIn = (header: string) => {
    const number = Number(row[header]);
    return textIn(header) && Number.isFinite(number) ? number : undefined;
  };

  const name = textIn("Service Name *", "Service Name");
  if (!name) return { rowNumber, error: "Missing Service Name." };
  const category = textIn("Category");
  if (!category) return { rowNumber, error: "Missing Category." };
  const rhythm = textIn("Frequency");
  const frequency = rhythm ? oneOf(serviceFrequencies, rhythm) : "-";
  if (!frequency || rhythm === "-") return { rowNumber, error: `Unrecognized frequency "${rhythm}".` };
  const amounts: Partial<Record<keyof typeof AMOUNTS, number>> = {};
  for (const [field, header] of Object.entries(AMOUNTS)) {
    const written = textIn(header);
    if (!written) continue;
    const amount = amountIn(row[header]);
    // Read as nothing, it would be billed as nothing.
    if (amount === undefined)
      return { rowNumber, error: `Unreadable ${header} "${written}" — use 2500 or 2,500.` };
    amounts[field as keyof typeof AMOUNTS] = amount;
  }

  // One-time work has no periods. All other would be due in another month, or never.
  const timing = textIn("Due Timing");
  const dueTiming = oneOf(serviceDueTimings, timing);
  if (timing && !dueTiming && frequency !== "-") {
    const known = serviceDueTimings.map((each) => `"${each}"`).join(" or ");
    return { rowNumber, error: `Unrecognized due timing "${timing}" — use ${known}.` };
  }
  const days: PeriodDays = {};
  const lastDay = lastDayFor(frequency);
  for (const [field, header] of Object.entries(DAYS)) {
    const written = textIn(header);
    if (!written) continue;
    const day = dayIn(written, lastDay);
    if (!day && frequency !== "-")
      return { rowNumber, error: `Unreadable ${header} "${written}" — use a day from 1 to ${lastDay}.` };
    days[field as DayName] = day;
  }

  const said = textIn("Recurring")?.toLowerCase();
  const tax = row["Tax Rate"];
  const input: NewService = {
    name,
    category,
    frequency,
    difficulty: oneOf(serviceDifficulties, textIn("Difficulty Level")),
    isRecurring: rhythm ? said !== "no" : said === "yes",
    description: textIn("Description (max 50 chars)", "Description"),
    dueTiming,
    ...days,
    fee: amounts.fee ?? 0,
    taxRate: typeof tax === "number" ? percentOf(tax) : textIn("Tax Rate"),
    sacCode: textIn("SAC Code"),
    exemptionReason: textIn("Exemption Reason"),
    oopExpenses: amounts.oopExpenses,
    maxBudget: amounts.maxBudget,
    tatDays: numberIn("TAT - in Days"),
    tatHours: textOf(hoursIn(row["TAT - in Hrs (00:00)"])),
  };
  return { rowNumber, input };
}
