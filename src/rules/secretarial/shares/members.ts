import { COMPANY_FIELDS } from "@/rules/secretarial/common/companyFields";
import { isDate } from "@/rules/secretarial/common/dates";
import { memoizeByContext, memoizeByContextAndDay } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterDef, RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, num, removeFloatError, sortByText, str } from "@/rules/secretarial/common/textAndNumbers";
import { certificatesOn } from "./certificates";
import { rng } from "./distinctiveNumbers";
import { allotmentDate, hkey, tName, transferDate } from "./holders";

/** The built-in types of securities. */
export const SEC = ["Equity Shares", "Preference Shares", "Debentures"] as const;
export type ClassKind = "eq" | "pref" | "deb";
const CLS = new Map<string, ClassKind>([
  ["Equity Shares", "eq"],
  ["Preference Shares", "pref"],
  ["Debentures", "deb"],
]);
/** Securities of any other type stand in no register of members. */
export const clsOf = (type: unknown): ClassKind | undefined => CLS.get(str(type));

interface MemberLedgerLine {
  /** The day. */
  d: string;
  cls: ClassKind;
  /** The class, or the type of what has none. */
  kn: string;
  type: string;
  /** Distinctive numbers. */
  dist: string;
  cert: string;
  /** The allotment or transfer. */
  id: string;
  what: string;
  /** Below 0 when they left the holder. */
  q: number;
}

export interface MemberHolder {
  key: string;
  folio: string;
  name: string;
  eq: number;
  pref: number;
  deb: number;
  /** All shares, so without debentures. */
  total: number;
  entries: MemberLedgerLine[];
  /** By the name of the class, which is empty for securities without one. */
  byClass: Record<ClassKind, Map<string, number>>;
  /** By class or type: how many are dematerialised, how many on paper, and of how many nobody knows. */
  form: Map<string, { dm: number; ph: number; un: number }>;
}

export interface MemberRegister {
  /** Everybody who ever held something, in the order in which they came. */
  rows: readonly MemberHolder[];
  T: Readonly<Record<ClassKind | "total", number>>;
  paidUp: number;
  /** How many there are of each class, or of each type that has none. */
  K: ReadonlyMap<string, { type: string; qty: number }>;
}

type Part = [secClass: string, q: number];

/** What an allotment or a transfer changes for one holder. */
interface Stake {
  entry: RegisterEntry;
  date: string;
  cls: ClassKind;
  key: string;
  folio: string;
  name: string;
  q: number;
  what: string;
  /** The same by class, whose name is empty where nobody knows it. */
  parts: readonly Part[];
  /** What an allotment adds to the paid-up capital: nothing for debentures. */
  paid?: number;
  /** Its place among all. */
  place: number;
}

/** The fields that keep an entry out of the register of members as long as they are empty. */
const unfilled = (needed: Readonly<Record<string, unknown>>) =>
  Object.keys(needed).filter((key) => !needed[key]);

const missingInAllotment = (entry: RegisterEntry, ctx: RulesContext) =>
  unfilled({
    [entry.allotType === "Subscribers to MoA" ? "incDate" : "allotDate"]: isDate(allotmentDate(entry, ctx)),
    secType: str(entry.secType),
    qty: num(entry.qty),
    allottee: str(entry.allottee) || str(entry.folio),
  });

const missingInTransfer = (entry: RegisterEntry) =>
  unfilled({
    approvalDate: isDate(transferDate(entry)),
    secType: str(entry.secType),
    qty: num(entry.qty),
    transferor: str(entry.transferor) || str(entry.folioFrom),
    transferee: tName(entry) || str(entry.folioTo),
  });

/** Tells what an allotment or a transfer lacks to count in the register of members. */
export function missingValuesCheck(
  { key, fields }: RegisterDef,
  entry: RegisterEntry,
  ctx: RulesContext,
  bad: (message: string) => void,
) {
  if (str(entry.secType) && !clsOf(entry.secType)) return;
  const missing = key === "allot" ? missingInAllotment(entry, ctx) : missingInTransfer(entry);
  const labels = missing.map((key) => [...fields, ...COMPANY_FIELDS].find(({ k }) => k === key)?.l);
  if (labels.length) bad(`Doesn't count yet. Still missing: ${labels.join(", ")}`);
}

/** All allotments and transfers that count, by date; on one day the allotments come first. */
const stakesOf = memoizeByContext((ctx): readonly Stake[] => {
  const stakes: Stake[] = [];
  const add = (
    entry: RegisterEntry,
    date: string,
    [folio, name, q, what]: [unknown, string, number, string],
    paid?: number,
  ) => {
    const cls = clsOf(entry.secType);
    if (!cls) return;
    stakes.push({
      entry,
      date,
      cls,
      key: hkey(folio, name),
      folio: str(folio),
      name,
      q,
      what,
      parts: [],
      paid,
      place: 0,
    });
  };
  for (const entry of ctx.all("allot")) {
    if (missingInAllotment(entry, ctx).length) continue;
    const q = num(entry.qty);
    const what = `Allotment (${str(entry.allotType) || "—"})`;
    const paid = clsOf(entry.secType) === "deb" ? 0 : removeFloatError(q * num(entry.fv));
    add(entry, allotmentDate(entry, ctx), [entry.folio, str(entry.allottee), q, what], paid);
  }
  for (const entry of ctx.all("transfer")) {
    if (missingInTransfer(entry).length) continue;
    const date = transferDate(entry);
    const from = str(entry.transferor);
    const to = tName(entry);
    add(entry, date, [entry.folioFrom, from, -num(entry.qty), `Transfer to ${to || "—"}`]);
    add(entry, date, [entry.folioTo, to, num(entry.qty), `Transfer from ${from || "—"}`]);
  }
  const sorted = sortByText(stakes, ({ date }) => date);
  for (const [place, stake] of sorted.entries()) stake.place = place;
  findClasses(ctx, sorted);
  return sorted;
});

const increase = (balances: Map<string, number>, key: string, by: number) =>
  balances.set(key, removeFloatError((balances.get(key) ?? 0) + by));

/**
 * Entries may leave the class out, or name one that was added after the allotment. What a holder lacks of the class that
 * he gives comes from his securities without one, and the reverse. A transfer that names none is of its certificate's
 * class, and passes on what he gives.
 */
function findClasses(ctx: RulesContext, stakes: readonly Stake[]) {
  const { byNo } = certificatesOn(ctx);
  const balances = new Map<string, Map<string, number>>();
  // As it was written first.
  const names = new Map<string, string>();
  let last: Stake | undefined;
  for (const stake of stakes) {
    const { entry, cls, key, q } = stake;
    const lodged = q < 0 && byNo.get(norm(entry.certNo))?.find(({ sec }) => sec === str(entry.secType));
    const named = str(entry.secClass) || (lodged ? lodged.cls : "");
    const secClass = names.get(norm(named)) ?? named;
    names.set(norm(secClass), secClass);
    const held = balances.get(`${cls} ${key}`) ?? new Map<string, number>();
    balances.set(`${cls} ${key}`, held);
    // The transferor's side comes right before.
    const given = !secClass && last?.entry === entry ? last.parts : undefined;
    const asked = given?.map(([name, part]): Part => [name, -part]) ?? [[secClass, q] as const];
    stake.parts = asked.flatMap(([name, part]) => take(held, name, part));
    last = stake;
  }
}

/** Adds to a holder's balances, or takes from them, and answers of which classes. */
function take(held: Map<string, number>, secClass: string, q: number): Part[] {
  const parts: Part[] = [];
  let rest = q;
  for (const name of new Set([secClass, ...(secClass ? [""] : held.keys())])) {
    const had = held.get(name) ?? 0;
    if (had * rest >= 0) continue;
    const part = Math.abs(had) < Math.abs(rest) ? -had : rest;
    parts.push([name, part]);
    rest = removeFloatError(rest - part);
  }
  if (rest) parts.push([secClass, rest]);
  for (const [name, part] of parts) increase(held, name, part);
  return parts;
}

/** The register of members as the allotments and transfers up to a day leave it, or all of them. */
export const members = memoizeByContextAndDay((ctx, asOf): MemberRegister => {
  const holders = new Map<string, MemberHolder>();
  const K = new Map<string, { type: string; qty: number }>();
  let paidUp = 0;
  for (const { entry, date, cls, key, folio, name, q, what, parts, paid } of stakesOf(ctx)) {
    if (asOf && date > asOf) break;
    let holder = holders.get(key);
    if (!holder) {
      const byClass = { eq: new Map(), pref: new Map(), deb: new Map() };
      holder = { key, folio, name, eq: 0, pref: 0, deb: 0, total: 0, entries: [], byClass, form: new Map() };
      holders.set(key, holder);
    }
    holder.name ||= name;
    const type = str(entry.secType);
    holder[cls] = removeFloatError(holder[cls] + q);
    for (const [secClass, part] of parts) {
      const kn = secClass || type;
      increase(holder.byClass[cls], secClass, part);
      const form = holder.form.get(kn) ?? { dm: 0, ph: 0, un: 0 };
      form[entry.caEffect === "Yes" ? "dm" : entry.caEffect === "No" ? "ph" : "un"] += part;
      holder.form.set(kn, form);
      K.set(kn, { type, qty: removeFloatError((K.get(kn)?.qty ?? 0) + part) });
    }
    paidUp = removeFloatError(paidUp + (paid ?? 0));
    const dist = rng(entry.distFrom, entry.distTo);
    holder.entries.push({
      d: date,
      cls,
      kn: str(entry.secClass) || type,
      type,
      dist,
      cert: str(entry.certNo),
      id: entry.id ?? "",
      what,
      q,
    });
  }
  const rows = [...holders.values()];
  const T = { eq: 0, pref: 0, deb: 0, total: 0 };
  for (const row of rows) {
    row.total = removeFloatError(row.eq + row.pref);
    for (const kind of ["eq", "pref", "deb", "total"] as const)
      T[kind] = removeFloatError(T[kind] + row[kind]);
  }
  return { rows, T, paidUp, K };
});

/** Whoever gave more than he had, of all his securities or of one class. */
export const hasNegativeBalance = ({ byClass }: MemberHolder): boolean =>
  Object.values(byClass).some((held) => [...held.values()].some((q) => q < 0));

/** Whoever holds 10% of the shares may have others behind him. */
export const holdsTenPercent = ({ total }: MemberHolder, { T }: MemberRegister): boolean =>
  T.total > 0 && total * 10 >= T.total;

/** A register without one of its entries, as the checks of that entry need it: worked out from its own share. */
interface Without {
  /** The day that counts. */
  asOf: string;
  /** The entry that doesn't. */
  exceptId: string | undefined;
}
const counts =
  ({ asOf, exceptId }: Without) =>
  ({ date, entry }: Stake) =>
    date <= asOf && (exceptId === undefined || entry.id !== exceptId);

const stakesByHolder = memoizeByContext((ctx) => {
  const ofKey = new Map<string, Stake[]>();
  const keysOfName = new Map<string, Set<string>>();
  for (const stake of stakesOf(ctx)) {
    const { key, name } = stake;
    const stakes = ofKey.get(key);
    if (stakes) stakes.push(stake);
    else ofKey.set(key, [stake]);
    if (name) keysOfName.set(norm(name), (keysOfName.get(norm(name)) ?? new Set()).add(key));
  }
  return { ofKey, keysOfName };
});

/** The stakes of the holder with this folio, or else of the first with this name. */
function stakesFor(ctx: RulesContext, folio: unknown, name: unknown, without: Without): readonly Stake[] {
  const { ofKey, keysOfName } = stakesByHolder(ctx);
  const stakesOfKey = (key: string) => ofKey.get(key)?.filter(counts(without)) ?? [];
  const own = stakesOfKey(hkey(folio, name));
  if (own.length) return own;
  const wanted = norm(name);
  const namesakes = [...(keysOfName.get(wanted) ?? [])]
    .map(stakesOfKey)
    .filter((stakes) => norm(stakes.find((stake) => stake.name)?.name) === wanted);
  return namesakes.sort(([a], [b]) => a.place - b.place)[0] ?? [];
}

/** Whether somebody who gives securities of a class, or of any, can give these: without a class they may be of each. */
const isMeant = (held: string, given: unknown) => !held || !norm(given) || norm(held) === norm(given);

/** What somebody can give of one kind of securities, and of one class of them. */
export function balanceOf(
  ctx: RulesContext,
  folio: unknown,
  name: unknown,
  cls: ClassKind,
  without: Without,
  secClass = "",
): number {
  const parts = stakesFor(ctx, folio, name, without).flatMap((stake) =>
    stake.cls === cls ? stake.parts : [],
  );
  return parts.reduce((sum, [of, q]) => (isMeant(of, secClass) ? removeFloatError(sum + q) : sum), 0);
}

/** The holder with this name on a day. */
export function findHolderByName(ctx: RulesContext, name: unknown, asOf: string): MemberHolder | undefined {
  const [stake] = stakesFor(ctx, "", name, { asOf, exceptId: undefined });
  return stake && members(ctx, asOf).rows.find(({ key }) => key === stake.key);
}

interface Numbers {
  from: number;
  to: number;
}

/** What is left of some numbers once others are gone. */
const without = (numbers: Numbers, { from, to }: Numbers): Numbers | Numbers[] =>
  numbers.to < from || numbers.from > to
    ? numbers
    : [
        { from: numbers.from, to: from - 1 },
        { from: to + 1, to: numbers.to },
      ].filter((rest) => rest.from <= rest.to);

/** What somebody got and gave of the securities that a transfer means. */
const stakesMeant = (ctx: RulesContext, { id, folioFrom, transferor, secType, secClass }: RegisterEntry) =>
  stakesFor(ctx, folioFrom, transferor, { asOf: "9999-12-31", exceptId: id }).filter(
    ({ entry, parts }) =>
      (!str(secType) || entry.secType === secType) && parts.some(([of]) => isMeant(of, secClass)),
  );

/** The face value of the latest that he got. */
export const suggestFaceValue = (ctx: RulesContext, transfer: RegisterEntry): unknown =>
  stakesMeant(ctx, transfer).findLast(({ entry, q }) => q > 0 && str(entry.fv))?.entry.fv;

/**
 * The distinctive number at which the next securities of a holder begin: of those that he got and still has, the latest
 * that are enough. 0 when that isn't certain.
 */
export function suggestDistFrom(ctx: RulesContext, transfer: RegisterEntry): number {
  let held: Numbers[] = [];
  for (const { entry, q } of stakesMeant(ctx, transfer)) {
    const from = num(entry.distFrom);
    const to = num(entry.distTo) || from + Math.abs(q) - 1;
    if (q > 0 && from) held.push({ from, to });
    if (q > 0) continue;
    // Of a sale without numbers nobody knows what it took.
    held = from ? held.flatMap((numbers) => without(numbers, { from, to })) : [];
  }
  return held.findLast((numbers) => numbers.to - numbers.from + 1 >= num(transfer.qty))?.from ?? 0;
}

const paidUpByDay = memoizeByContext((ctx) => {
  let total = 0;
  const byDay = new Map<string, number>();
  const ofEntry = new Map<string | undefined, Stake>();
  for (const stake of stakesOf(ctx)) {
    if (!stake.paid) continue;
    total = removeFloatError(total + stake.paid);
    byDay.set(stake.date, total);
    ofEntry.set(stake.entry.id, stake);
  }
  return { byDay, days: [...byDay.keys()], ofEntry };
});

/** The paid-up capital on a day, without an allotment. */
export function paidUpOn(ctx: RulesContext, { asOf, exceptId }: Without): number {
  const { byDay, days, ofEntry } = paidUpByDay(ctx);
  const paidUp = byDay.get(asOf) ?? byDay.get(days.findLast((day) => day <= asOf) ?? "") ?? 0;
  const own = exceptId === undefined ? undefined : ofEntry.get(exceptId);
  return own?.paid && own.date <= asOf ? removeFloatError(paidUp - own.paid) : paidUp;
}
