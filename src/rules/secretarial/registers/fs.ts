import { boardDates } from "@/rules/secretarial/common/context";
import { fmtD, fyEndFromLabel, fyLabel, isDate } from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import type { RegisterDef, RegisterEntry } from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";

/**
 * Returns the end of the financial year that an entry of the financial statements or the annual filings is for. Entries
 * from old backups can have `fyEnd` instead of the label `fy`.
 */
export const fsEnd = ({ fy, fyEnd }: RegisterEntry): string => fyEndFromLabel(fy) || str(fyEnd);

export const describeFinancialYear = ({ fy, fyEnd }: RegisterEntry): string =>
  `FY ${str(fy) || fyLabel(fyEnd)}`;

/** The audited financial statements of each year. */
export const FS: RegisterDef = {
  key: "fs",
  fields: [
    { k: "fy", l: "Financial year", t: "text", mono: true, col: true, hint: "e.g. 2024-25" },
    { k: "boardDate", l: "Date of signing by Directors", t: "date", col: true, list: boardDates },
    { k: "auditDate", l: "Date of signing by Auditor", t: "date", col: true },
  ],
  docs: [{ k: "fs", l: "Audited financial statements" }],
  sort: "fy",
  describe: describeFinancialYear,
  checks(entry, ctx) {
    const { out, bad, warn } = counter();
    const fy = str(entry.fy);
    const end = fsEnd(entry);
    if (fy && !end) warn("Enter the financial year in the format 2024-25.");
    for (const [who, date] of [
      ["Directors", entry.boardDate],
      ["Auditor", entry.auditDate],
    ]) {
      if (isDate(end) && isDate(date) && date <= end) {
        bad(`${who} signed on ${fmtD(date)}, before the financial year ended on ${fmtD(end)}.`);
      }
    }
    if (fy && ctx.all("fs").some((other) => other.id !== entry.id && other.fy === entry.fy)) {
      warn(`Another financial statements entry already exists for FY ${fy}.`);
    }
    return out;
  },
};
