import { serviceDifficulties, serviceDueTimings, serviceFrequencies } from "@/contract/choices/services";
import type { Input } from "@/contract/registry";
import type { Service } from "@/contract/services";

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

const oneOf = <const Values extends readonly string[]>(values: Values, text: string | undefined) =>
  values.find((value) => value === text) as Values[number] | undefined;

/** Spreadsheets keep a cell that shows 18% as 0.18. */
const percentOf = (rate: number) => `${rate < 1 ? Number((rate * 100).toFixed(4)) : rate}%`;

/** The service that a row makes, or why it makes none. */
export function mapRow(row: Row, rowNumber: number) {
  const textIn = (...headers: string[]) =>
    headers.map((header) => String(row[header] ?? "").trim()).find(Boolean);
  /** What can't be read as a number counts as missing. Amounts may be written "₹1,50,000". */
  const numberIn = (header: string) => {
    const cell = row[header];
    const number = Number(typeof cell === "string" ? cell.replace(/[₹,]/g, "") : cell);
    return textIn(header) && Number.isFinite(number) ? number : undefined;
  };

  const name = textIn("Service Name *", "Service Name");
  if (!name) return { rowNumber, error: "Missing Service Name." };
  const category = textIn("Category");
  if (!category) return { rowNumber, error: "Missing Category." };
  const rhythm = textIn("Frequency");
  const frequency = rhythm ? oneOf(serviceFrequencies, rhythm) : "-";
  if (!frequency || rhythm === "-") return { rowNumber, error: `Unrecognized frequency "${rhythm}".` };

  const tax = row["Tax Rate"];
  const input: NewService = {
    name,
    category,
    frequency,
    difficulty: oneOf(serviceDifficulties, textIn("Difficulty Level")),
    isRecurring: textIn("Recurring")?.toLowerCase() === "yes",
    description: textIn("Description (max 50 chars)", "Description"),
    dueTiming: oneOf(serviceDueTimings, textIn("Due Timing")),
    startDay: numberIn("Start Day"),
    targetDueDay: numberIn("Target Due Day"),
    endDay: numberIn("End Day"),
    fee: numberIn("Professional Fee") ?? 0,
    taxRate: typeof tax === "number" ? percentOf(tax) : textIn("Tax Rate"),
    sacCode: textIn("SAC Code"),
    exemptionReason: textIn("Exemption Reason"),
    oopExpenses: numberIn("Out of Pocket Expenses"),
    maxBudget: numberIn("Maximum Budget"),
    tatDays: numberIn("TAT - in Days"),
    tatHours: textIn("TAT - in Hrs (00:00)"),
  };
  return { rowNumber, input };
}
