import { memoizeByContextAndDay } from "@/rules/secretarial/common/memoizeByContext";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { inr, norm, removeFloatError, str } from "@/rules/secretarial/common/textAndNumbers";
import type { AuthCapLine } from "./authorisedCapital";
import { dematApplicable, dematFor } from "./demat";
import {
  type ClassKind,
  hasNegativeBalance,
  type MemberHolder,
  type MemberRegister,
  members,
} from "./members";

/** How many are dematerialised, how many on paper, and of how many nobody knows. */
interface FormSplit {
  dm: number;
  ph: number;
  un: number;
}
const FORMS = [
  ["dm", "Demat"],
  ["ph", "Physical"],
  ["un", "Not recorded"],
] as const;
const ZERO: FormSplit = { dm: 0, ph: 0, un: 0 };

const add = (one: FormSplit, other: FormSplit): FormSplit => ({
  dm: removeFloatError(one.dm + other.dm),
  ph: removeFloatError(one.ph + other.ph),
  un: removeFloatError(one.un + other.un),
});

/** What somebody gave away in another form than he got it in had changed its form meanwhile. */
function settled(form: FormSplit): FormSplit {
  const rest = { ...form };
  let owed = 0;
  for (const [key] of FORMS) {
    if (rest[key] >= 0) continue;
    owed = removeFloatError(owed - rest[key]);
    rest[key] = 0;
  }
  for (const key of ["un", "ph", "dm"] as const) {
    const taken = Math.min(rest[key], owed);
    rest[key] = removeFloatError(rest[key] - taken);
    owed = removeFloatError(owed - taken);
  }
  return rest;
}

/** Demat 1,000 / Physical 500; one form alone needs no number. */
function formText(form: FormSplit): string {
  const held = FORMS.filter(([key]) => form[key] > 0);
  if (!held.length) return "—";
  return held.length === 1 ? held[0][1] : held.map(([key, name]) => `${name} ${inr(form[key])}`).join(" / ");
}

export interface CapTableColumn {
  header: string;
  /** Heads it together with its neighbours. */
  group?: string;
  numeric?: boolean;
  cell: (holder: MemberHolder) => string;
  /** Of all holders. */
  total: string;
}

export interface CapTable {
  register: MemberRegister;
  /** Who holds something, the largest first. */
  holders: readonly MemberHolder[];
  columns: readonly CapTableColumn[];
  classes: readonly (FormSplit & { name: string; type: string; qty: number })[];
}

/** Somebody's part of all shares, in per cent. */
export const holdingPercent = ({ total }: MemberHolder, { T }: MemberRegister): string =>
  T.total ? ((total / T.total) * 100).toFixed(2) : "";

const GROUPS = [
  ["eq", "Equity"],
  ["pref", "Preference"],
] as const;

const heldOf = ({ byClass }: MemberHolder, kind: ClassKind, name: string) => byClass[kind].get(name) ?? 0;

/** A column for each class of shares that a holder has or had, and for shares without one as long as there are any. */
function classColumns(holders: readonly MemberHolder[]): CapTableColumn[] {
  return GROUPS.flatMap(([kind, label]) => {
    const held = holders.flatMap(({ byClass }) => [...byClass[kind]]);
    const names = new Set(held.flatMap(([name, q]) => (name || q ? [name] : [])));
    const isTaken = [...names].some((name) => norm(name) === norm(label));
    return (names.size ? [...names].sort() : [""]).map((name) => ({
      header: name || (isTaken ? "No class" : label),
      group: `${label} Shares`,
      numeric: true,
      cell: (holder: MemberHolder) => inr(heldOf(holder, kind, name)),
      total: inr(holders.reduce((sum, holder) => removeFloatError(sum + heldOf(holder, kind, name)), 0)),
    }));
  });
}

/** Who holds a company's securities on a day, and in which form. */
export const capTable = memoizeByContextAndDay((ctx, asOf): CapTable => {
  const register = members(ctx, asOf);
  const { T, K } = register;
  const holders = register.rows
    .filter((holder) => holder.eq || holder.pref || holder.deb || hasNegativeBalance(holder))
    .sort((one, other) => other.total - one.total);

  const hasForms = dematApplicable(ctx);
  const accounts = new Map(holders.map((holder) => [holder, str(dematFor(ctx, holder)?.dematNo)]));
  const ofClass = new Map<string, FormSplit>();
  const forms = new Map(
    holders.map((holder) => {
      let sum = ZERO;
      for (const [name, recorded] of holder.form) {
        const { dm, ph, un } = settled(recorded);
        const all = removeFloatError(dm + ph + un);
        // Such a company isn't asked about each allotment: it's the account that tells.
        const form = hasForms ? { dm, ph, un } : { ...ZERO, [accounts.get(holder) ? "dm" : "ph"]: all };
        sum = add(sum, form);
        ofClass.set(name, add(ofClass.get(name) ?? ZERO, form));
      }
      return [holder, sum];
    }),
  );

  const columns: CapTableColumn[] = [
    { header: "Folio", cell: ({ folio }) => folio, total: "" },
    { header: "Name of holder", cell: ({ name }) => name, total: "Total" },
    ...classColumns(holders),
    { header: "Total", numeric: true, cell: ({ total }) => inr(total), total: inr(T.total) },
    {
      header: "Holding",
      numeric: true,
      cell: (holder) => (T.total ? `${holdingPercent(holder, register)}%` : ""),
      total: T.total ? "100.00%" : "",
    },
    {
      header: "Form of holding",
      cell: (holder) => formText(forms.get(holder) ?? ZERO),
      total: formText([...forms.values()].reduce(add, ZERO)),
    },
    { header: "Demat a/c", cell: (holder) => accounts.get(holder) ?? "", total: "" },
  ];
  if (T.deb) {
    columns.push({ header: "Debentures", numeric: true, cell: ({ deb }) => inr(deb), total: inr(T.deb) });
  }
  const classes = [...K]
    .filter(([, { qty }]) => qty)
    .map(([name, { type, qty }]) => ({ name, type, qty, ...(ofClass.get(name) ?? ZERO) }));
  return { register, holders, columns, classes };
});

/** How many securities were allotted of what a line of the authorised capital allows. */
export function countIssued(
  { t, c }: AuthCapLine,
  lines: readonly AuthCapLine[],
  { K }: MemberRegister,
): number {
  const named = new Set(lines.map((line) => norm(line.c)).filter(Boolean));
  return [...K]
    .filter(([name, { type }]) => (norm(c) ? norm(name) === norm(c) : type === t && !named.has(norm(name))))
    .reduce((sum, [, { qty }]) => removeFloatError(sum + qty), 0);
}

/** The cap table as a spreadsheet takes it, its headings first. */
export function capTableCsv(ctx: RulesContext, asOf: string): (string | number)[][] {
  const { holders, register } = capTable(ctx, asOf);
  return [
    [
      "Folio",
      "Name",
      "Class of securities",
      "Equity",
      "Preference",
      "Total",
      "Holding %",
      "Demat account",
      "Debentures",
    ],
    ...holders.map((holder) => {
      const { folio, name, eq, pref, deb, total, byClass } = holder;
      const classes = [...byClass.eq, ...byClass.pref, ...byClass.deb].filter(([held, q]) => held && q > 0);
      const held = classes.length === 1 ? classes[0][0] : classes.map(([of, q]) => `${of} (${q})`).join("; ");
      const account = str(dematFor(ctx, holder)?.dematNo);
      return [folio, name, held, eq, pref, total, holdingPercent(holder, register), account, deb];
    }),
  ];
}
