import { fmtD, isDate } from "@/rules/secretarial/common/dates";
import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { num, removeFloatError, sortByText, str } from "@/rules/secretarial/common/textAndNumbers";

export const CAP_CHG = "Change in authorised capital";
export const inc = ({ event }: RegisterEntry): boolean => event === "Incorporation";
export const amend = ({ event }: RegisterEntry): boolean => event === "Amendment";
/** Up or down. */
export const capIncrease = (entry: RegisterEntry): boolean => amend(entry) && entry.amendType === CAP_CHG;

/** So much of one type and class of securities. */
export interface AuthCapLine {
  t: string;
  c: string;
  /** How many, and the face value of each. */
  q: number;
  f: number;
}

export interface AuthCapPosition {
  /** In rupees; 0 when nothing is recorded. */
  cap: number;
  /** Where the figure comes from. */
  src: string;
  lines: readonly AuthCapLine[];
}

/** The lines of capital that an entry of the memorandum register states. */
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

/** Each statement of the whole authorised capital, by date. Of one day the last recorded holds. */
const statements = memoizeByContext((ctx) => {
  const stated = ctx.all("moa").flatMap((entry): (AuthCapPosition & { date: string })[] => {
    const date = capIncrease(entry) && isDate(entry.resDate) ? entry.resDate : entry.date;
    if (!isDate(date) || !(inc(entry) || capIncrease(entry))) return [];
    const lines = acLines(entry);
    const cap = lines.length ? totalAuthCap(lines) : num(entry.newAuthCap);
    const src = inc(entry) ? "MoA (incorporation)" : `MoA amendment of ${fmtD(date)}`;
    return [{ date, cap, src, lines }];
  });
  return sortByText(stated, ({ date }) => date);
});

/** The authorised capital in force on a day; without one, the latest recorded. */
export const authCapAt = (ctx: RulesContext, on: string): AuthCapPosition =>
  statements(ctx).findLast(({ date }) => !on || date <= on) ?? {
    cap: 0,
    src: "not recorded in the MoA tab",
    lines: [],
  };
