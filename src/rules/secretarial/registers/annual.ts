import { isOpcCtx, meetings, yes } from "@/rules/secretarial/common/context";
import {
  addDays,
  addMonths,
  expectedFYs,
  firstFyEnd,
  fmtD,
  fyLabel,
  isDate,
  today,
} from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import { ml } from "@/rules/secretarial/common/masterLists";
import type {
  RegisterCheck,
  RegisterDef,
  RegisterEntry,
  RulesContext,
} from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";
import {
  agmDueDates,
  agmExtChecks,
  agmExtFields,
  agmForFy,
  agmFyEnd,
  agmPeriodText,
  datedAgms,
  isExtensionClaimed,
  meetingFyLabel,
} from "@/rules/secretarial/meetings/agm";
import { describeFinancialYear, fsEnd } from "./fs";

const needsAgm = (_entry: RegisterEntry, ctx: RulesContext) => !isOpcCtx(ctx);

/** Returns the date of the AGM: from the entry itself, or else from the meetings register. */
const effAgm = (ctx: RulesContext, { agmDate, fy }: RegisterEntry): string =>
  str(agmDate) || str(agmForFy(ctx, fy)?.date);

/** Returns the date of the latest AGM for an earlier financial year. Both registers can contain it. */
function previousAgmDate(ctx: RulesContext, entry: RegisterEntry, end: string): string {
  const recordedDates = datedAgms(ctx)
    .filter((agm) => agmFyEnd(agm) < end)
    .map(({ date }) => str(date));
  const filedDates = ctx
    .all("annual")
    .filter((other) => other.id !== entry.id && isDate(fsEnd(other)) && fsEnd(other) < end)
    .map((other) => effAgm(ctx, other))
    .filter(isDate);
  return [...recordedDates, ...filedDates].sort().at(-1) ?? "";
}

/**
 * Returns the due dates of the AGM for the entry's financial year. `basis` explains to the user how `due` is
 * calculated.
 */
function agmDueDetail(ctx: RulesContext, entry: RegisterEntry) {
  const fe = fsEnd(entry);
  if (!isDate(fe)) return null;
  const first = fe === firstFyEnd(ctx);
  const prev = first ? "" : previousAgmDate(ctx, entry, fe);
  const agm = agmDueDates(entry, fe, first, prev);
  const basis = agm.ext
    ? `extended by the Registrar from ${fmtD(agm.orig)}`
    : agm.orig === agm.due6
      ? agmPeriodText(agm)
      : `15 months after the previous AGM on ${fmtD(prev)}`;
  return { ...agm, fe, prev, basis };
}

/** Checks whether the meetings register contains the AGM, with the same date and financial year. */
function recordedAgmChecks(entry: RegisterEntry, ctx: RulesContext): RegisterCheck[] {
  const { out, bad, warn, info } = counter();
  const { agmDate } = entry;
  const fy = str(entry.fy);
  const agmOfYear = agmForFy(ctx, fy);
  const agmOnDate = isDate(agmDate) ? datedAgms(ctx).find(({ date }) => date === agmDate) : undefined;
  if (!isDate(agmDate)) {
    if (fy && !agmOfYear) info(`No AGM for FY ${fy} is recorded in the Meetings tab yet.`);
  } else if (!agmOnDate) {
    bad(`No AGM is recorded on ${fmtD(agmDate)} in the Meetings tab. Record it there or correct this date.`);
  } else if (agmOfYear && agmOfYear.date !== agmDate) {
    bad(`The Meetings tab shows the AGM for FY ${fy} on ${fmtD(agmOfYear.date)}, not ${fmtD(agmDate)}.`);
  } else if (fy && !agmOfYear) {
    warn(
      `The AGM on ${fmtD(agmDate)} is recorded in the Meetings tab for FY ${meetingFyLabel(agmOnDate)}, not FY ${fy}.`,
    );
  }
  return out;
}

/** Checks whether the AGM was held in time, and whether the meetings register contains the same extension. */
function agmDateChecks(entry: RegisterEntry, ctx: RulesContext): RegisterCheck[] {
  const collector = counter();
  const { out, bad, warn, info } = collector;
  const due = agmDueDetail(ctx, entry);
  if (!due) return out;
  info(`AGM due by ${fmtD(due.due)} (${due.basis}).`);
  agmExtChecks(entry, due, collector);

  const recorded = agmForFy(ctx, entry.fy);
  const quoteAnswer = (value: unknown) => `"${str(value) || "not answered"}"`;
  if (recorded && str(recorded.agmExt) !== str(entry.agmExt)) {
    warn(
      `Extension for AGM is recorded as ${quoteAnswer(recorded.agmExt)} in the Meetings tab but ${quoteAnswer(entry.agmExt)} here.`,
    );
  } else if (
    recorded &&
    entry.agmExt === "Yes" &&
    isDate(recorded.agmExtDate) &&
    isDate(entry.agmExtDate) &&
    recorded.agmExtDate !== entry.agmExtDate
  ) {
    warn(
      `The Meetings tab shows the extended due date as ${fmtD(recorded.agmExtDate)}, not ${fmtD(entry.agmExtDate)}.`,
    );
  }

  const heldOn = effAgm(ctx, entry);
  const { fe, ext, due6, due15, prev } = due;
  if (!isDate(heldOn)) {
    if (due.due < today() && !isExtensionClaimed(entry, due)) {
      bad(`AGM was due by ${fmtD(due.due)} and is not recorded.`);
    }
  } else if (heldOn <= fe) {
    bad(
      `AGM on ${fmtD(heldOn)} is before the end of FY ${str(entry.fy) || fyLabel(fe)}, which ends on ${fmtD(fe)}.`,
    );
  } else if (ext) {
    if (heldOn > ext) bad(`AGM held on ${fmtD(heldOn)} is after the extended due date of ${fmtD(ext)}.`);
  } else if (!isExtensionClaimed(entry, due)) {
    if (heldOn > due6) {
      bad(`AGM held on ${fmtD(heldOn)} is after the due date of ${fmtD(due6)} (${agmPeriodText(due)}).`);
    }
    if (due15 && heldOn > due15) {
      bad(
        `The gap between the AGMs on ${fmtD(prev)} and ${fmtD(heldOn)} exceeds 15 months. The AGM was due by ${fmtD(due15)}.`,
      );
    }
  }
  return out;
}

function annualChecks(entry: RegisterEntry, ctx: RulesContext): RegisterCheck[] {
  const { out, bad, warn, info } = counter();
  const fy = str(entry.fy);
  const end = fsEnd(entry);
  const statement = ctx.all("fs").find((fs) => fs.fy === entry.fy || (end && fsEnd(fs) === end));
  if (fy && !end) warn("Enter the financial year in the format 2024-25.");
  if (fy && !statement) {
    warn(`No financial statements recorded for FY ${fy}. AOC-4 needs the audited accounts.`);
  }
  const isOpc = isOpcCtx(ctx);
  if (!isOpc) out.push(...recordedAgmChecks(entry, ctx));
  const heldOn = effAgm(ctx, entry);
  const isAfterAgm = (date: unknown) => isDate(date) && isDate(heldOn) && date > heldOn;
  if (isAfterAgm(statement?.boardDate)) bad("Board approved the financial statements after the AGM.");
  if (isAfterAgm(statement?.auditDate)) bad("Audit report is dated after the AGM.");
  if (!str(entry.agmDate) && heldOn) info(`AGM date taken from the Meetings tab (${fmtD(heldOn)}).`);
  if (isOpc) info("One Person Company: no AGM; AOC-4 is due 180 days from year end.");
  else out.push(...agmDateChecks(entry, ctx));
  return out;
}

/** Creates a rule for a due date: `days` after the AGM. */
const daysAfterAgm = (days: number) => (entry: RegisterEntry, ctx: RulesContext) => {
  const heldOn = effAgm(ctx, entry);
  return isDate(heldOn) ? addDays(heldOn, days) : undefined;
};
/**
 * Creates a rule for a due date: `days` after the AGM. A One Person Company (OPC) holds no AGM, so its due date is
 * `opcMonths` and `opcDays` after the end of the financial year.
 */
const daysAfterAgmOrYearEnd = (days: number, opcMonths: number, opcDays: number) => {
  const getDueDate = daysAfterAgm(days);
  return (entry: RegisterEntry, ctx: RulesContext) => {
    const end = fsEnd(entry);
    if (!isOpcCtx(ctx)) return getDueDate(entry, ctx);
    return isDate(end) ? addDays(addMonths(end, opcMonths), opcDays) : undefined;
  };
};

/** The annual filings: the AGM of each financial year, and the forms that the company files for the year. */
export const ANNUAL: RegisterDef = {
  key: "annual",
  fields: [
    {
      k: "fy",
      l: "Financial year",
      t: "text",
      mono: true,
      col: true,
      hint: "e.g. 2024-25",
      list: (_entry, ctx) =>
        [...new Set([...ctx.all("fs").map(({ fy }) => str(fy)), ...expectedFYs(ctx).map(fyLabel)])].filter(
          Boolean,
        ),
    },
    {
      k: "agmDate",
      l: "AGM held on",
      t: "date",
      when: needsAgm,
      col: true,
      hint: "Filled in from the AGM recorded in the Meetings tab for this financial year, and checked against it",
      list: (_entry, ctx) => meetings(ctx, "AGM").map(({ date }) => str(date)),
    },
    ...agmExtFields(needsAgm),
    { k: "dpt3Req", l: "DPT-3 required?", t: "yesno" },
    { k: "dpt3Date", l: "DPT-3 filed on", t: "date", when: yes("dpt3Req") },
    { k: "aoc4Date", l: "AOC-4 filed on", t: "date" },
    { k: "mgt7Form", l: "Annual return form", t: "select", o: ml("annual_return_forms") },
    { k: "mgt7Date", l: "Annual return filed on", t: "date" },
    {
      k: "adt1Req",
      l: "ADT-1 required?",
      t: "yesno",
      hint: "Auditor appointed / re-appointed at this AGM",
    },
    { k: "adt1Date", l: "ADT-1 filed on", t: "date", when: yes("adt1Req") },
  ],
  docs: [
    { k: "dpt3", l: "DPT-3 form and challan", when: yes("dpt3Req") },
    { k: "aoc4", l: "AOC-4 form and challan" },
    { k: "aoc4s", l: "AOC-4 supporting documents" },
    { k: "mgt7", l: "MGT-7/7A form and challan" },
    { k: "adt1", l: "ADT-1 form and challan", when: yes("adt1Req") },
    { k: "agmExtDoc", l: "Registrar's approval for extension of AGM", when: yes("agmExt") },
  ],
  due: [
    {
      f: "AGM",
      date: (entry, ctx) => agmDueDetail(ctx, entry)?.due,
      done: (entry, ctx) => effAgm(ctx, entry),
      when: needsAgm,
    },
    {
      f: "DPT-3",
      date: (entry) => (isDate(fsEnd(entry)) ? `${fsEnd(entry).slice(0, 4)}-06-30` : undefined),
      done: "dpt3Date",
      when: yes("dpt3Req"),
    },
    { f: "AOC-4", date: daysAfterAgmOrYearEnd(30, 0, 180), done: "aoc4Date" },
    { f: "MGT-7/7A", date: daysAfterAgmOrYearEnd(60, 6, 60), done: "mgt7Date" },
    { f: "ADT-1", date: daysAfterAgm(15), done: "adt1Date", when: yes("adt1Req") },
  ],
  sort: "fy",
  checks: annualChecks,
  describe: describeFinancialYear,
  autofill(draft, changedKey, { ctx, isNew, put, follow }) {
    if ((changedKey === "fy" || changedKey === "*") && str(draft.fy)) {
      const agm = agmForFy(ctx, draft.fy);
      follow("agmDate", agm?.date);
      for (const key of ["agmExt", "agmExtDate", "agmExtRef"]) follow(key, agm?.[key]);
    }
    if (isNew && changedKey === "*") {
      put("mgt7Form", ctx.company.kind === "Public Limited" ? "MGT-7" : "MGT-7A");
    }
  },
};
