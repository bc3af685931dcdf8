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

/** A company from a backup file, ready to be imported. */
export interface PendingImport {
  input: Input<"secretarial.companies.import">;
  /** The number of entries that are left out, because their register is unknown. */
  skipped: number;
  /** Whether the company's CIN is left out, because it is invalid. */
  cinDropped: boolean;
  /** The number of entries by register. */
  counts: ReadonlyMap<SecretarialRegister, number>;
}

export const NOT_A_BACKUP_MESSAGE = "That file is not a register backup exported from the register book.";

/** Explains why a backup with these entries can't be imported. Returns an empty text if it can. */
export const tooManyEntriesMessage = ({ length }: readonly unknown[]): string =>
  length > MAX_IMPORTED_ENTRIES
    ? `This backup can't be imported, because it has more than ${inr(MAX_IMPORTED_ENTRIES)} entries.`
    : "";

/**
 * Creates the contents of a backup file. `data` can contain values with the names of other properties, which take
 * precedence.
 */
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

/** Reads the companies in a backup file. A file from an older version can contain several. */
export function parseBackup(file: unknown): PendingImport[] {
  if (isRecord(file) && isRecord(file.company) && Array.isArray(file.records)) {
    return [toCompany(file.company, file.records)];
  }
  if (!isRecord(file) || !isRecord(file.companies) || !isRecord(file.records))
    throw new Error(NOT_A_BACKUP_MESSAGE);
  const records = Object.values(file.records);
  return Object.entries(file.companies).map(([id, company]) =>
    toCompany(
      isRecord(company) ? company : {},
      records.filter((record) => isRecord(record) && record.companyId === id),
    ),
  );
}

/** The properties of a company in the file that aren't part of its `data`. */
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
/** The properties of an entry in the file that aren't part of its `data`. */
const RECORD_DROP = new Set(["id", "reg", "companyId", "docs", "updatedAt", "createdAt"]);

/** Also leaves out empty values. */
const omitKeys = (omittedKeys: ReadonlySet<string>, values: Values): Values =>
  Object.fromEntries(
    Object.entries(values).filter(
      ([key, value]) => !omittedKeys.has(key) && value !== "" && value !== null && value !== undefined,
    ),
  );

/** Whether the date exists. Because of a date such as 31 February, the server would refuse the whole company. */
const isCalendarDate = (value: unknown): value is string => isDate(value) && addDays(value, 0) === value;

function toCompany(company: Values, records: readonly unknown[]): PendingImport {
  const cin = str(company.cin).toUpperCase();
  const isCin = CIN_PATTERN.test(cin);
  const entries: PendingImport["input"]["records"] = [];
  const counts = new Map<SecretarialRegister, number>();
  for (const record of records) {
    const register = isRecord(record) && secretarialRegisters.find((known) => known === record.reg);
    if (!register) continue;
    entries.push({ register, data: upgradeEntry(register, omitKeys(RECORD_DROP, record), company.incDate) });
    counts.set(register, (counts.get(register) ?? 0) + 1);
  }
  return {
    input: {
      company: {
        name: str(company.name) || "Untitled company",
        cin: isCin ? cin : undefined,
        kind: secretarialCompanyKinds.find((kind) => kind === str(company.kind)) ?? "Private Limited",
        incDate: isCalendarDate(company.incDate) ? company.incDate : undefined,
        data: omitKeys(COLUMN_KEYS, company),
      },
      records: entries,
    },
    skipped: records.length - entries.length,
    cinDropped: cin !== "" && !isCin,
    counts,
  };
}

/** Converts an entry from an older version to the current form. */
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
      const dir12Req = entry.dir12Req || wasDir12Required({ ...entry, event: str(event) }, incDate);
      return { ...entry, ...(event !== undefined && { event }), ...(dir12Req !== undefined && { dir12Req }) };
    }
    default:
      return entry;
  }
}

/**
 * Whether the form DIR-12 was required for an entry of an older version, which doesn't contain this answer. Returns
 * undefined if it can't be determined.
 */
function wasDir12Required({ event, date, dir12 }: Values & { event: string }, incDate: unknown) {
  const isFirst = event === "Appointment" || event === "At the time of incorporation";
  if (isFirst && isDate(incDate) && date === incDate) return "No";
  const isReported =
    ["Appointment", "Change in designation"].includes(event) || event.startsWith("Cessation");
  return event && (isReported || isDate(dir12)) ? "Yes" : undefined;
}
