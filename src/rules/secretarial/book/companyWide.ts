import type { SecretarialRegister } from "@/contract/choices/secretarialRecords";
import { describe, REGISTER_KEYS, REGISTERS, registerShort, type SecretarialTab, tabOf } from "./catalogue";
import { fyEndFromLabel, today } from "./dates";
import { checksFor, duesFor } from "./evaluation";
import type { DueItem, RegisterCheck, RegisterDef, RegisterEntry, RulesContext } from "./model";
import { sortedBy, str0 } from "./values";

/** The entry that something comes from. */
interface Origin {
  reg: SecretarialRegister;
  id: string;
  /** The register and the entry in words. */
  src: string;
}
export type CompanyDue = DueItem & Origin;

/** A finding about the company as a whole, with the tab where it is mended, or about one of its entries. */
export type CompanyCheck = RegisterCheck &
  (Origin | { src: "Company"; go: SecretarialTab["key"]; reg?: never });

/** The year end of a financial statement or an annual filing. */
export const fsEnd = ({ fy, fyEnd }: RegisterEntry): string => fyEndFromLabel(fy) || str0(fyEnd);

/** What is amiss with the company as a whole. */
export function companyChecks(ctx: RulesContext): CompanyCheck[] {
  const checks: CompanyCheck[] = [];
  const add = (lv: RegisterCheck["lv"], go: SecretarialTab["key"], m: string) => {
    checks.push({ lv, m, go, src: "Company" });
  };
  if (ctx.company.sboApplicable === "Yes" && !ctx.all("sbo").length) {
    add("warn", "sbo", "SBO is marked applicable but no SBO entries are recorded.");
  }
  if (!ctx.all("ro").length) add("warn", "ro", "No registered office address recorded.");
  return checks;
}

/** Every entry of the book with its register, and where it is from once that is asked. */
function fromEachEntry<T extends object>(
  ctx: RulesContext,
  itemsOf: (def: RegisterDef, entry: RegisterEntry) => T[],
): (T & Origin)[] {
  return REGISTER_KEYS.flatMap((reg) => {
    const def = REGISTERS[reg];
    return !def
      ? []
      : ctx.all(reg).flatMap((entry) => {
          const items = itemsOf(def, entry);
          if (!items.length) return [];
          const src = `${registerShort(reg)} · ${describe(reg, entry, ctx)}`;
          return items.map((item) => ({ ...item, reg, id: entry.id ?? "", src }));
        });
  });
}

/** What is overdue or due within 45 days. */
export const allDues = (ctx: RulesContext, onDate = today()): CompanyDue[] =>
  sortedBy(
    fromEachEntry(ctx, (def, entry) =>
      duesFor(def, entry, ctx, onDate).filter(
        ({ state, left }) => state === "overdue" || state === "soon" || (state === "open" && left <= 45),
      ),
    ),
    ({ due }) => due,
  );

/** All that needs attention, breaches first. */
export function allChecks(ctx: RulesContext): CompanyCheck[] {
  const needsAttention = ({ lv }: RegisterCheck) => lv !== "info";
  const checks = [
    ...companyChecks(ctx).filter(needsAttention),
    ...fromEachEntry(ctx, (def, entry) => checksFor(def, entry, ctx).filter(needsAttention)),
  ];
  return sortedBy(checks, ({ lv }) => (lv === "bad" ? "0" : "1"));
}

/** The tabs to mark in the navigation. */
export const navFlags = (dues: readonly CompanyDue[], checks: readonly CompanyCheck[]) =>
  new Set([
    ...dues.filter(({ state }) => state === "overdue").map(({ reg }) => tabOf(reg)),
    ...checks.filter(({ lv }) => lv === "bad").map((check) => (check.reg ? tabOf(check.reg) : check.go)),
  ]);
