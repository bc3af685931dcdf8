import { serviceDifficulties, serviceDueTimings, serviceFrequencies } from "@/contract/constants/services";
import type { Input } from "@/contract/registry";
import type { Service } from "@/contract/services";
import type { Column } from "@/rules/imports/columns";
import type { Row } from "@/rules/imports/readSheet";
import { maxPeriodDay, type PeriodDayField, type PeriodDays } from "./schedule";
import { parseTaxPercent } from "./taxRate";

type NewService = Input<"services.create">;

/** The columns of the catalogue's spreadsheet. An exported one can be imported again. */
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

/** A new service is offered at once. */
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

const textOf = (cell: Row[string]) => String(cell ?? "").trim() || undefined;

const oneOf = <const Values extends readonly string[]>(values: Values, text: string | undefined) =>
  values.find((value) => value === text) as Values[number] | undefined;

/** "₹1,50,000", "Rs. 2,500.50/-" and "900 INR". Excel's plain csv files have "?" for "₹". */
const RUPEES = /^(?:[₹?]|rs\.?|inr)?\s*(\d+|\d{1,3}(?:,\d{2,3})*,\d{3})(\.\d*)?\s*(?:\/-|rs\.?|inr)?$/i;
/** How accountants' formats show 0. */
const DASH = /^[₹?]?\s*-$/;
const MINUTES_A_DAY = 24 * 60;
const AMOUNTS = {
  fee: "Professional Fee",
  oopExpenses: "Out of Pocket Expenses",
  maxBudget: "Maximum Budget",
};

const DAYS: Record<PeriodDayField, string> = {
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
  const textIn = (heading: string) => textOf(row[heading]);
  const name = textIn("Service Name");
  if (!name) return { rowNumber, error: "Missing Service Name." };
  const category = textIn("Category");
  if (!category) return { rowNumber, error: "Missing Category." };
  const rhythm = textIn("Frequency");
  const frequency = rhythm ? oneOf(serviceFrequencies, rhythm) : "-";
  if (!frequency || rhythm === "-") return { rowNumber, error: `Unrecognized frequency "${rhythm}".` };
  const said = textIn("Recurring")?.toLowerCase();
  // It would never be due.
  if (!rhythm && said === "yes") return { rowNumber, error: "Missing Frequency of a recurring service." };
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
  const lastDay = maxPeriodDay(frequency);
  for (const [field, header] of Object.entries(DAYS)) {
    const written = textIn(header);
    if (!written) continue;
    const day = dayIn(written, lastDay);
    if (!day && frequency !== "-")
      return { rowNumber, error: `Unreadable ${header} "${written}" — use a day from 1 to ${lastDay}.` };
    days[field as PeriodDayField] = day;
  }

  const tax = textIn("Tax Rate");
  const percent = parseTaxPercent(tax ?? "");
  // Without a rate the firm would bill without GST.
  if (tax && percent === undefined && /\d|^(y|yes|true|applicable|taxable)$/i.test(tax))
    return { rowNumber, error: `Unreadable Tax Rate "${tax}" — use 18%.` };
  const turnaround = textIn("TAT - in Days");
  const [, tatDays] = /^(\d+)\s*(?:days?)?$/i.exec(turnaround ?? "") ?? [];
  if (turnaround && !tatDays && /\d/.test(turnaround))
    return { rowNumber, error: `Unreadable TAT - in Days "${turnaround}" — use a whole number.` };

  const input: NewService = {
    name,
    category,
    frequency,
    difficulty: oneOf(serviceDifficulties, textIn("Difficulty Level")),
    isRecurring: rhythm !== undefined && !["no", "n", "false"].includes(said ?? ""),
    description: textIn("Description"),
    dueTiming,
    ...days,
    fee: amounts.fee ?? 0,
    taxRate: tax && /^[\d.,]+$/.test(tax) ? `${percent}%` : tax,
    sacCode: textIn("SAC Code"),
    exemptionReason: textIn("Exemption Reason"),
    oopExpenses: amounts.oopExpenses,
    maxBudget: amounts.maxBudget,
    tatDays: tatDays ? Number(tatDays) : undefined,
    tatHours: textOf(hoursIn(row["TAT - in Hrs (00:00)"])),
  };
  return { rowNumber, input };
}
