import { groupBy } from "@/rules/groupBy";
import { isOpcCtx } from "@/rules/secretarial/common/context";
import { today } from "@/rules/secretarial/common/dates";
import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterCheck, RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, pluralize, str } from "@/rules/secretarial/common/textAndNumbers";
import { clsOf, type MemberHolder, members, SEC } from "./members";

/** The two kinds of entries of the demat register. */
export const K_ISIN = "ISIN – class of securities";
export const K_DM = "Demat account – shareholder";

/** Small companies and OPCs may keep their securities on paper. */
export const dematApplicable = (ctx: RulesContext): boolean => !isOpcCtx(ctx) && ctx.company.small !== "Yes";

export const isinOf = ({ isin }: RegisterEntry): string => str(isin).toUpperCase();

/** The register's entries by what they are looked up by. */
export const indexDematEntries = memoizeByContext((ctx) => {
  const isins = ctx.all("demat").filter(({ kind }) => kind === K_ISIN);
  const accounts = ctx.all("demat").filter(({ kind }) => kind === K_DM);
  return {
    /** ISINs by class, or by type for a company without classes. */
    isinsByClass: groupBy(isins, ({ secType }) => secType),
    isinsByNumber: groupBy(isins, isinOf),
    accountsByFolio: groupBy(accounts, ({ folio }) => str(folio)),
    accountsByHolder: groupBy(accounts, ({ holder }) => norm(holder)),
  };
});

/** Where the ISIN of a class, or of a type, is recorded as obtained. */
export const isinFor = (ctx: RulesContext, key: string): RegisterEntry | undefined =>
  indexDematEntries(ctx)
    .isinsByClass.get(key)
    ?.find((entry) => entry.isinObtained === "Yes" && isinOf(entry));

/** A holder's demat account, found by folio or by name. */
export function dematFor(ctx: RulesContext, { folio, name }: MemberHolder): RegisterEntry | undefined {
  const { accountsByFolio, accountsByHolder } = indexDematEntries(ctx);
  const byFolio = folio ? accountsByFolio.get(folio)?.[0] : undefined;
  const byName = accountsByHolder.get(norm(name))?.[0];
  if (!byFolio || !byName || byFolio === byName) return byFolio ?? byName;
  return ctx.all("demat").find((entry) => entry === byFolio || entry === byName);
}

/** What a company that must hold its securities in demat form still lacks. */
export function dematChecks(ctx: RulesContext): RegisterCheck[] {
  if (!dematApplicable(ctx)) return [];
  const { rows, T } = members(ctx, today());
  if (!T.total && !T.deb) return [];
  const checks: RegisterCheck[] = [];
  const warn = (m: string) => checks.push({ lv: "warn", m });

  const isHeld = (type: unknown) => {
    const kind = clsOf(type);
    return kind !== undefined && T[kind] > 0;
  };
  const classes = ctx.all("classes");
  const units = classes.length
    ? classes.filter(({ secType }) => isHeld(secType)).map(({ name }) => str(name))
    : SEC.filter(isHeld);
  for (const unit of units) {
    const isin = indexDematEntries(ctx).isinsByClass.get(unit)?.[0];
    if (!isin) {
      warn(
        `Demat: no ISIN recorded for ${unit}. Companies other than small companies and OPCs must obtain an ISIN and dematerialise their securities.`,
      );
    } else if (isin.isinObtained !== "Yes") {
      warn(`Demat: ISIN for ${unit} has not been obtained.`);
    }
  }

  const open = (["allot", "transfer"] as const)
    .map((register) => ctx.all(register).filter(({ caEffect }) => caEffect !== "Yes").length)
    .map((count, index) => (count ? pluralize(count, index ? "transfer" : "allotment") : ""))
    .filter(Boolean);
  if (open.length) {
    warn(`Corporate action is not recorded as given effect to for ${open.join(" and ")}.`);
  }

  const without = rows.filter((row) => (row.eq || row.pref || row.deb) > 0 && !dematFor(ctx, row));
  if (without.length) {
    const names = without.slice(0, 4).map(({ name, folio }) => name || folio);
    const more = without.length > 4 ? " and others" : "";
    warn(
      `Demat account not recorded for ${pluralize(without.length, "shareholder")}: ${names.join(", ")}${more}.`,
    );
  }
  return checks;
}
