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

/** The numbers of dematerialised and physical securities, and of those for which the form isn't recorded. */
interface FormsOfHolding {
  dm: number;
  ph: number;
  un: number;
}
const FORMS = [
  ["dm", "Demat"],
  ["ph", "Physical"],
  ["un", "Not recorded"],
] as const;
const NO_SECURITIES: FormsOfHolding = { dm: 0, ph: 0, un: 0 };

const addForms = (one: FormsOfHolding, other: FormsOfHolding): FormsOfHolding => ({
  dm: removeFloatError(one.dm + other.dm),
  ph: removeFloatError(one.ph + other.ph),
  un: removeFloatError(one.un + other.un),
});

/**
 * Removes negative numbers, which result when a holder receives securities on paper and transfers them dematerialised.
 * The securities must have changed their form in between, so they are taken from the other forms.
 */
function settleNegatives(form: FormsOfHolding): FormsOfHolding {
  const balances = { ...form };
  let missing = 0;
  for (const [key] of FORMS) {
    if (balances[key] >= 0) continue;
    missing = removeFloatError(missing - balances[key]);
    balances[key] = 0;
  }
  for (const key of ["un", "ph", "dm"] as const) {
    const taken = Math.min(balances[key], missing);
    balances[key] = removeFloatError(balances[key] - taken);
    missing = removeFloatError(missing - taken);
  }
  return balances;
}

/** Returns "Demat 1,000 / Physical 500", or only "Demat" if all securities have the same form. */
function formText(form: FormsOfHolding): string {
  const existingForms = FORMS.filter(([key]) => form[key] > 0);
  if (!existingForms.length) return "—";
  return existingForms.length === 1
    ? existingForms[0][1]
    : existingForms.map(([key, name]) => `${name} ${inr(form[key])}`).join(" / ");
}

export interface CapTableColumn {
  header: string;
  /** The common heading of neighbouring columns. */
  group?: string;
  numeric?: boolean;
  cell: (holder: MemberHolder) => string;
  /** The cell in the row of totals. */
  total: string;
}

export interface CapTable {
  register: MemberRegister;
  /** The holders who have securities, with the most shares first. */
  holders: readonly MemberHolder[];
  columns: readonly CapTableColumn[];
  classes: readonly (FormsOfHolding & { name: string; type: string; qty: number })[];
}

/** A holder's percentage of all shares, such as "22.73". Empty if the company has no shares. */
export const holdingPercent = ({ total }: MemberHolder, { T }: MemberRegister): string =>
  T.total ? ((total / T.total) * 100).toFixed(2) : "";

const SHARE_GROUPS = [
  ["eq", "Equity"],
  ["pref", "Preference"],
] as const;

const classBalance = ({ byClass }: MemberHolder, kind: ClassKind, name: string) =>
  byClass[kind].get(name) ?? 0;

/** Creates a column for each class of shares, and one for shares without a class if there are any. */
function classColumns(holders: readonly MemberHolder[]): CapTableColumn[] {
  return SHARE_GROUPS.flatMap(([kind, label]) => {
    const balances = holders.flatMap(({ byClass }) => [...byClass[kind]]);
    const names = new Set(balances.flatMap(([name, q]) => (name || q ? [name] : [])));
    const isUsedAsName = [...names].some((name) => norm(name) === norm(label));
    return (names.size ? [...names].sort() : [""]).map((name) => ({
      header: name || (isUsedAsName ? "No class" : label),
      group: `${label} Shares`,
      numeric: true,
      cell: (holder: MemberHolder) => inr(classBalance(holder, kind, name)),
      total: inr(
        holders.reduce((sum, holder) => removeFloatError(sum + classBalance(holder, kind, name)), 0),
      ),
    }));
  });
}

/** The cap table: the holders of a company's securities on a date, with their shares by class. */
export const capTable = memoizeByContextAndDay((ctx, asOf): CapTable => {
  const register = members(ctx, asOf);
  const { T, K } = register;
  const holders = register.rows
    .filter((holder) => holder.eq || holder.pref || holder.deb || hasNegativeBalance(holder))
    .sort((one, other) => other.total - one.total);

  const isFormRecorded = dematApplicable(ctx);
  const accounts = new Map(holders.map((holder) => [holder, str(dematFor(ctx, holder)?.dematNo)]));
  const formsByClass = new Map<string, FormsOfHolding>();
  const formsByHolder = new Map(
    holders.map((holder) => {
      let sum = NO_SECURITIES;
      for (const [name, recorded] of holder.form) {
        const { dm, ph, un } = settleNegatives(recorded);
        const quantity = removeFloatError(dm + ph + un);
        // A company that needn't dematerialise doesn't record the form. A holder's demat account shows it instead.
        const form = isFormRecorded
          ? { dm, ph, un }
          : { ...NO_SECURITIES, [accounts.get(holder) ? "dm" : "ph"]: quantity };
        sum = addForms(sum, form);
        formsByClass.set(name, addForms(formsByClass.get(name) ?? NO_SECURITIES, form));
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
      cell: (holder) => formText(formsByHolder.get(holder) ?? NO_SECURITIES),
      total: formText([...formsByHolder.values()].reduce(addForms, NO_SECURITIES)),
    },
    { header: "Demat a/c", cell: (holder) => accounts.get(holder) ?? "", total: "" },
  ];
  if (T.deb) {
    columns.push({ header: "Debentures", numeric: true, cell: ({ deb }) => inr(deb), total: inr(T.deb) });
  }
  const classes = [...K]
    .filter(([, { qty }]) => qty)
    .map(([name, { type, qty }]) => ({ name, type, qty, ...(formsByClass.get(name) ?? NO_SECURITIES) }));
  return { register, holders, columns, classes };
});

/**
 * The number of issued securities that a line of the authorised capital covers. A line without a class covers all
 * classes of its type that no other line names.
 */
export function countIssued(
  { t, c }: AuthCapLine,
  lines: readonly AuthCapLine[],
  { K }: MemberRegister,
): number {
  const namedClasses = new Set(lines.map((line) => norm(line.c)).filter(Boolean));
  return [...K]
    .filter(([name, { type }]) =>
      norm(c) ? norm(name) === norm(c) : type === t && !namedClasses.has(norm(name)),
    )
    .reduce((sum, [, { qty }]) => removeFloatError(sum + qty), 0);
}

/** The rows of the cap table's CSV file, with the headings first. */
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
      const classes = [...byClass.eq, ...byClass.pref, ...byClass.deb].filter(([name, q]) => name && q > 0);
      const classText =
        classes.length === 1 ? classes[0][0] : classes.map(([name, q]) => `${name} (${q})`).join("; ");
      const account = str(dematFor(ctx, holder)?.dematNo);
      return [folio, name, classText, eq, pref, total, holdingPercent(holder, register), account, deb];
    }),
  ];
}
