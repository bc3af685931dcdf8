import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import { describe, REGISTER_KEYS, REGISTERS, registerShort, type SecretarialTab, tabOf } from "./catalogue";
import { expectedFYs, fyLabel, isDate, today } from "./common/dates";
import { checksFor, duesFor } from "./common/evaluation";
import type { DueItem, RegisterCheck, RegisterEntry, RulesContext } from "./common/model";
import { inr, sortByText, str } from "./common/textAndNumbers";
import { boardMeetingChecks } from "./meetings/boardMeetings";
import { boardNow, minDirectors } from "./registers/directorsNow";
import { fsEnd } from "./registers/fs";
import { authCapAt } from "./shares/authorisedCapital";
import { dematChecks } from "./shares/demat";
import { hasNegativeBalance, members } from "./shares/members";
import { subIssues } from "./shares/subscribers";

/** The entry that a deadline or a finding belongs to. */
interface Origin {
  reg: SecretarialRegister;
  id: string;
  /** A description for the user: "Allotments · Rights · Asha Rao". */
  src: string;
}
export type CompanyDue = DueItem & Origin;

/** A finding about the company as a whole. */
interface CompanyWideCheck extends RegisterCheck {
  src: "Company";
  /** The tab in which the user can correct it. */
  go: SecretarialTab["key"];
  reg?: never;
}
/** A finding about the whole company or about one entry. */
export type CompanyCheck = CompanyWideCheck | (RegisterCheck & Origin & { go?: never });

/** Reports the financial years without an entry for the financial statements or the annual filings. */
function financialYearChecks(ctx: RulesContext, warn: (go: SecretarialTab["key"], m: string) => void) {
  const statements = ctx.all("fs");
  const ends = new Set([...expectedFYs(ctx), ...statements.map(fsEnd).filter(isDate)]);
  for (const end of [...ends].sort()) {
    const label = fyLabel(end);
    const isOfYear = (entry: RegisterEntry) => fsEnd(entry) === end || entry.fy === label;
    if (!ctx.all("annual").some(isOfYear)) warn("annual", `No annual filings entry for FY ${label}.`);
    if (!statements.some(isOfYear)) warn("fs", `No financial statements recorded for FY ${label}.`);
  }
}

/** Returns the findings about the company as a whole, such as too few directors. */
export function companyChecks(ctx: RulesContext): CompanyWideCheck[] {
  const { company } = ctx;
  const onDate = today();
  const checks: CompanyWideCheck[] = [];
  const add = (lv: RegisterCheck["lv"], go: SecretarialTab["key"], m: string) => {
    checks.push({ lv, m, go, src: "Company" });
  };

  const { cap } = authCapAt(ctx, onDate);
  if (ctx.all("moa").length && !cap) {
    add("warn", "moa", "Authorised capital is not recorded. Enter it in the MoA tab (Incorporation entry).");
  }
  for (const { m } of subIssues(ctx)) {
    add("warn", m.includes("Allotments tab") || m.startsWith("Allotment") ? "allot" : "moa", m);
  }
  const directors = boardNow(ctx).length;
  const minimum = minDirectors(ctx);
  if (ctx.all("directors").length && directors < minimum) {
    add(
      "bad",
      "directors",
      `Only ${directors} director${directors === 1 ? "" : "s"} in office; a ${str(company.kind) || "private company"} needs at least ${minimum}.`,
    );
  }
  financialYearChecks(ctx, (go, m) => add("warn", go, m));
  if (company.sboApplicable === "Yes" && !ctx.all("sbo").length) {
    add("warn", "sbo", "SBO is marked applicable but no SBO entries are recorded.");
  }
  const { rows, paidUp } = members(ctx, onDate);
  for (const { name, folio } of rows.filter(hasNegativeBalance)) {
    add("bad", "captable", `${name || folio} shows a negative holding in the register of members.`);
  }
  if (cap && paidUp > cap) {
    add("bad", "moa", `Paid-up capital ₹${inr(paidUp)} exceeds authorised capital ₹${inr(cap)}.`);
  }
  for (const { lv, m } of boardMeetingChecks(ctx)) add(lv, "meetings", m);
  for (const { lv, m } of dematChecks(ctx)) add(lv, "demat", m);
  if (!ctx.all("ro").length) add("warn", "ro", "No registered office address recorded.");
  return checks;
}

const needsAttention = ({ lv }: RegisterCheck) => lv !== "info";
const isDueWithin45Days = ({ state, left }: DueItem) =>
  state === "overdue" || state === "soon" || (state === "open" && left <= 45);

/**
 * Collects a company's deadlines that are overdue or within 45 days, and all findings except notes, breaches first. A
 * company may have thousands of entries, so the generator pauses before each one. Callers use these pauses to keep the
 * window responsive.
 */
export function* collectCompanyFindings(
  ctx: RulesContext,
  onDate = today(),
): Generator<undefined, { dues: CompanyDue[]; checks: CompanyCheck[] }> {
  const dues: CompanyDue[] = [];
  const checks: CompanyCheck[] = companyChecks(ctx).filter(needsAttention);
  for (const reg of REGISTER_KEYS) {
    for (const entry of ctx.all(reg)) {
      yield;
      const due = duesFor(REGISTERS[reg], entry, ctx, onDate).filter(isDueWithin45Days);
      const found = checksFor(REGISTERS[reg], entry, ctx).filter(needsAttention);
      if (!due.length && !found.length) continue;
      const src = `${registerShort(reg)} · ${describe(reg, entry, ctx)}`;
      const origin = { reg, id: entry.id ?? "", src };
      dues.push(...due.map((item) => ({ ...origin, ...item })));
      checks.push(...found.map((item) => ({ ...origin, ...item })));
    }
  }
  return {
    dues: sortByText(dues, ({ due }) => due),
    checks: sortByText(checks, ({ lv }) => (lv === "bad" ? "0" : "1")),
  };
}

/** Returns the tabs that the navigation marks, because an entry is overdue or breaches a rule. */
export const navFlags = (dues: readonly CompanyDue[], checks: readonly CompanyCheck[]) =>
  new Set([
    ...dues.filter(({ state }) => state === "overdue").map(({ reg }) => tabOf(reg)),
    ...checks.filter(({ lv }) => lv === "bad").map((check) => (check.reg ? tabOf(check.reg) : check.go)),
  ]);
