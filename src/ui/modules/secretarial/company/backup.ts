import {
  CIN_PATTERN,
  MAX_IMPORTED_ENTRIES,
  secretarialCompanyKinds,
} from "@/contract/constants/secretarialCompanies";
import { type SecretarialRegister, secretarialRegisters } from "@/contract/constants/secretarialRecords";
import type { Input } from "@/contract/registry";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SecretarialRecord } from "@/contract/secretarialRecords";
import { addDays, isDate } from "@/rules/secretarial/common/dates";
import { inr, str } from "@/rules/secretarial/common/textAndNumbers";

type Values = Readonly<Record<string, unknown>>;

/** A company of a backup, ready to be sent. */
export interface PendingImport {
  input: Input<"secretarial.companies.import">;
  /** How many entries are of registers that nobody knows. */
  skipped: number;
  /** It has a CIN that is none. */
  cinDropped: boolean;
  /** How many entries each register gets. */
  counts: ReadonlyMap<SecretarialRegister, number>;
}

export const NO_BACKUP = "That file is not a register backup exported from the register book.";

/** What keeps a backup of so many entries from coming back, or nothing. */
export const tooLong = ({ length }: readonly unknown[]): string =>
  length > MAX_IMPORTED_ENTRIES
    ? `A company with more than ${inr(MAX_IMPORTED_ENTRIES)} entries can't be imported again.`
    : "";

/** The company with all its entries, as the file holds them. Its own values win over others of the same names. */
export const toBackup = (
  { id, name, cin = "", kind, incDate = "", data }: SecretarialCompany,
  records: readonly SecretarialRecord[],
  today: string,
) => ({
  company: Object.assign({ id }, data, { id, name, cin, kind, incDate }),
  records: records.map(({ id: entryId, register: reg, data: values, updatedAt }) =>
    Object.assign({ id: entryId }, values, { id: entryId, reg, companyId: id, docs: {}, updatedAt }),
  ),
  exported: today,
});

const isRecord = (value: unknown): value is Values =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** The companies of a file: one, or several in the form that older versions wrote. */
export function parseBackup(file: unknown): PendingImport[] {
  if (isRecord(file) && isRecord(file.company) && Array.isArray(file.records)) {
    return [toCompany(file.company, file.records)];
  }
  if (!isRecord(file) || !isRecord(file.companies) || !isRecord(file.records)) throw new Error(NO_BACKUP);
  const records = Object.values(file.records);
  return Object.entries(file.companies).map(([id, company]) =>
    toCompany(
      isRecord(company) ? company : {},
      records.filter((record) => isRecord(record) && record.companyId === id),
    ),
  );
}

/** What the server gives a company and an entry anew, or keeps apart from their data. */
const COLUMN_KEYS = new Set([
  "id",
  "name",
  "cin",
  "kind",
  "incDate",
  "updatedAt",
  "createdAt",
  "clientId",
  "clientName",
  "version",
  "data",
]);
const RECORD_DROP = new Set(["id", "reg", "companyId", "docs", "updatedAt", "createdAt"]);

const without = (dropped: ReadonlySet<string>, values: Values): Values =>
  Object.fromEntries(
    Object.entries(values).filter(
      ([key, value]) => !dropped.has(key) && value !== "" && value !== null && value !== undefined,
    ),
  );

/** Whether the calendar has the date: the server takes no 31 February, and would refuse the whole company for it. */
const isDay = (value: unknown): value is string => isDate(value) && addDays(value, 0) === value;

function toCompany(company: Values, records: readonly unknown[]): PendingImport {
  const cin = str(company.cin).toUpperCase();
  const isCin = CIN_PATTERN.test(cin);
  const entries: PendingImport["input"]["records"] = [];
  const counts = new Map<SecretarialRegister, number>();
  for (const record of records) {
    const register = isRecord(record) && secretarialRegisters.find((known) => known === record.reg);
    if (!register) continue;
    entries.push({ register, data: upgradeEntry(register, without(RECORD_DROP, record), company.incDate) });
    counts.set(register, (counts.get(register) ?? 0) + 1);
  }
  return {
    input: {
      company: {
        name: str(company.name) || "Untitled company",
        cin: isCin ? cin : undefined,
        kind: secretarialCompanyKinds.find((kind) => kind === str(company.kind)) ?? "Private Limited",
        incDate: isDay(company.incDate) ? company.incDate : undefined,
        data: without(COLUMN_KEYS, company),
      },
      records: entries,
    },
    skipped: records.length - entries.length,
    cinDropped: cin !== "" && !isCin,
    counts,
  };
}

/** An entry as this version writes it, whatever version it is from. */
function upgradeEntry(register: SecretarialRegister, entry: Values, incDate: unknown): Values {
  switch (register) {
    case "meetings":
      return entry.type === "Resolution by Circulation" && !entry.passDate && entry.date
        ? { ...entry, passDate: entry.date }
        : entry;
    case "moa":
      return entry.amendType === "Increase in authorised capital"
        ? { ...entry, amendType: "Change in authorised capital" }
        : entry;
    case "charges": {
      if (entry.event) return entry;
      const created = str(entry.creationDate);
      const event =
        entry.satisfied === "Yes"
          ? { event: "Satisfaction", date: str(entry.satDate) || created }
          : { event: "Creation", date: created };
      return { ...entry, ...event, chargeKind: "Normal charge (CHG-1)" };
    }
    case "directors": {
      const event = entry.event === "Cessation" ? "Cessation (other)" : entry.event;
      const dir12Req = entry.dir12Req || dir12Needed({ ...entry, event: str(event) }, incDate);
      return { ...entry, ...(event !== undefined && { event }), ...(dir12Req !== undefined && { dir12Req }) };
    }
    default:
      return entry;
  }
}

/** Whether an entry from before that question needed DIR-12. Undefined where nobody can tell. */
function dir12Needed({ event, date, dir12 }: Values & { event: string }, incDate: unknown) {
  const isFirst = event === "Appointment" || event === "At the time of incorporation";
  if (isFirst && isDate(incDate) && date === incDate) return "No";
  const takesIt = ["Appointment", "Change in designation"].includes(event) || event.startsWith("Cessation");
  return event && (takesIt || isDate(dir12)) ? "Yes" : undefined;
}
