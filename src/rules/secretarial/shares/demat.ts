import { groupBy } from "@/rules/groupBy";
import { isOpcCtx } from "@/rules/secretarial/common/context";
import { today } from "@/rules/secretarial/common/dates";
import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterCheck, RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, pluralize, str } from "@/rules/secretarial/common/textAndNumbers";
import { clsOf, type MemberHolder, members, SEC } from "./members";

/** An entry of the demat register about an ISIN, the international number of a class of securities. */
export const K_ISIN = "ISIN – class of securities";
/** An entry of the demat register about a shareholder's account for dematerialised (electronic) securities. */
export const K_DM = "Demat account – shareholder";

/** Whether a company must dematerialise its securities. Small companies and One Person Companies needn't. */
export const dematApplicable = (ctx: RulesContext): boolean => !isOpcCtx(ctx) && ctx.company.small !== "Yes";

export const isinOf = ({ isin }: RegisterEntry): string => str(isin).toUpperCase();

/** The entries of the demat register, grouped by the values with which other rules look them up. */
export const indexDematEntries = memoizeByContext((ctx) => {
  const isins = ctx.all("demat").filter(({ kind }) => kind === K_ISIN);
  const accounts = ctx.all("demat").filter(({ kind }) => kind === K_DM);
  return {
    /** By class of securities, or by type in a company without classes. */
    isinsByClass: groupBy(isins, ({ secType }) => secType),
    isinsByNumber: groupBy(isins, isinOf),
    accountsByFolio: groupBy(accounts, ({ folio }) => str(folio)),
    accountsByHolder: groupBy(accounts, ({ holder }) => norm(holder)),
  };
});

/** Finds the entry with the obtained ISIN of a class of securities, or of a type in a company without classes. */
export const isinFor = (ctx: RulesContext, key: string): RegisterEntry | undefined =>
  indexDematEntries(ctx)
    .isinsByClass.get(key)
    ?.find((entry) => entry.isinObtained === "Yes" && isinOf(entry));

/** Finds the entry with a holder's demat account, by folio or by name. */
export function dematFor(ctx: RulesContext, { folio, name }: MemberHolder): RegisterEntry | undefined {
  const { accountsByFolio, accountsByHolder } = indexDematEntries(ctx);
  const byFolio = folio ? accountsByFolio.get(folio)?.[0] : undefined;
  const byName = accountsByHolder.get(norm(name))?.[0];
  if (!byFolio || !byName || byFolio === byName) return byFolio ?? byName;
  // Folio and name lead to different entries: the one that was recorded first counts.
  return ctx.all("demat").find((entry) => entry === byFolio || entry === byName);
}

/** Checks whether a company that must dematerialise its securities has done so. */
export function dematChecks(ctx: RulesContext): RegisterCheck[] {
  if (!dematApplicable(ctx)) return [];
  const { rows, T } = members(ctx, today());
  if (!T.total && !T.deb) return [];
  const checks: RegisterCheck[] = [];
  const warn = (m: string) => checks.push({ lv: "warn", m });

  const isTypeHeld = (type: unknown) => {
    const kind = clsOf(type);
    return kind !== undefined && T[kind] > 0;
  };
  const classes = ctx.all("classes");
  const classesOrTypes = classes.length
    ? classes.filter(({ secType }) => isTypeHeld(secType)).map(({ name }) => str(name))
    : SEC.filter(isTypeHeld);
  for (const classOrType of classesOrTypes) {
    const isin = indexDematEntries(ctx).isinsByClass.get(classOrType)?.[0];
    if (!isin) {
      warn(
        `Demat: no ISIN recorded for ${classOrType}. Companies other than small companies and OPCs must obtain an ISIN and dematerialise their securities.`,
      );
    } else if (isin.isinObtained !== "Yes") {
      warn(`Demat: ISIN for ${classOrType} has not been obtained.`);
    }
  }

  const pendingEntries = (["allot", "transfer"] as const)
    .map((register) => ctx.all(register).filter(({ caEffect }) => caEffect !== "Yes").length)
    .map((count, index) => (count ? pluralize(count, index ? "transfer" : "allotment") : ""))
    .filter(Boolean);
  if (pendingEntries.length) {
    warn(`Corporate action is not recorded as given effect to for ${pendingEntries.join(" and ")}.`);
  }

  const holdersWithoutAccount = rows.filter(
    (row) => (row.eq || row.pref || row.deb) > 0 && !dematFor(ctx, row),
  );
  if (holdersWithoutAccount.length) {
    const names = holdersWithoutAccount.slice(0, 4).map(({ name, folio }) => name || folio);
    const more = holdersWithoutAccount.length > 4 ? " and others" : "";
    warn(
      `Demat account not recorded for ${pluralize(holdersWithoutAccount.length, "shareholder")}: ${names.join(", ")}${more}.`,
    );
  }
  return checks;
}
