import { fmtD, isDate } from "@/rules/secretarial/common/dates";
import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { num, removeFloatError, sortByText, str } from "@/rules/secretarial/common/textAndNumbers";

/** The kind of amendment that raises or lowers the authorised capital. */
export const CAP_CHG = "Change in authorised capital";
export const inc = ({ event }: RegisterEntry): boolean => event === "Incorporation";
export const amend = ({ event }: RegisterEntry): boolean => event === "Amendment";
/** Whether an entry changes the authorised capital. Despite the name, the change can also be a reduction. */
export const capIncrease = (entry: RegisterEntry): boolean => amend(entry) && entry.amendType === CAP_CHG;

/** The authorised capital for one type and class of securities. A company can't issue more than this. */
export interface AuthCapLine {
  /** The type of securities. */
  t: string;
  /** The class of securities, which can be empty. */
  c: string;
  /** The number of securities. */
  q: number;
  /** The face value of one, in rupees. */
  f: number;
}

export interface AuthCapPosition {
  /** The amount in rupees. 0 if none is recorded. */
  cap: number;
  /** The source of the amount, such as "MoA amendment of 05 Jul 2024". */
  src: string;
  lines: readonly AuthCapLine[];
}

/** The lines of authorised capital in an entry of the memorandum register. Empty ones are left out. */
export const acLines = (entry: RegisterEntry): AuthCapLine[] =>
  Array.from({ length: Math.min(Math.max(Math.trunc(num(entry.acCount)), 0), 10) }, (_, index) => {
    const line = `ac${index + 1}`;
    return {
      t: str(entry[`${line}Type`]),
      c: str(entry[`${line}Class`]),
      q: num(entry[`${line}Qty`]),
      f: num(entry[`${line}Fv`]),
    };
  }).filter(({ t, c, q, f }) => t || c || q || f);

export const totalAuthCap = (lines: readonly AuthCapLine[]): number =>
  lines.reduce((total, { q, f }) => removeFloatError(total + removeFloatError(q * f)), 0);

/** All entries that state the authorised capital, by date. On the same date, the entry recorded last applies. */
const listCapitalStatements = memoizeByContext((ctx) => {
  const unsorted = ctx.all("moa").flatMap((entry): (AuthCapPosition & { date: string })[] => {
    // A change takes effect on the date of the shareholders' resolution.
    const date = capIncrease(entry) && isDate(entry.resDate) ? entry.resDate : entry.date;
    if (!isDate(date) || !(inc(entry) || capIncrease(entry))) return [];
    const lines = acLines(entry);
    const cap = lines.length ? totalAuthCap(lines) : num(entry.newAuthCap);
    const src = inc(entry) ? "MoA (incorporation)" : `MoA amendment of ${fmtD(date)}`;
    return [{ date, cap, src, lines }];
  });
  return sortByText(unsorted, ({ date }) => date);
});

/** The authorised capital on a date, or the latest one if `on` is empty. */
export const authCapAt = (ctx: RulesContext, on: string): AuthCapPosition =>
  listCapitalStatements(ctx).findLast(({ date }) => !on || date <= on) ?? {
    cap: 0,
    src: "not recorded in the MoA tab",
    lines: [],
  };
