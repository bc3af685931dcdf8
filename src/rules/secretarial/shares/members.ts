import { COMPANY_FIELDS } from "@/rules/secretarial/common/companyFields";
import { isDate } from "@/rules/secretarial/common/dates";
import { memoizeByContext, memoizeByContextAndDay } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterDef, RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, num, removeFloatError, sortByText, str } from "@/rules/secretarial/common/textAndNumbers";
import { certificatesOn } from "./certificates";
import { rng } from "./distinctiveNumbers";
import { allotmentDate, hkey, tName, transferDate } from "./holders";

/** The types of securities that are in the register of members. Types that a firm has added aren't. */
export const SEC = ["Equity Shares", "Preference Shares", "Debentures"] as const;
/** A short name for each type in `SEC`, used as a key. */
export type ClassKind = "eq" | "pref" | "deb";
const CLS = new Map<string, ClassKind>([
  ["Equity Shares", "eq"],
  ["Preference Shares", "pref"],
  ["Debentures", "deb"],
]);
/** Undefined for a type of securities that isn't in the register of members. */
export const clsOf = (type: unknown): ClassKind | undefined => CLS.get(str(type));

/** A line in a holder's ledger: securities that the holder received or transferred. */
interface MemberLedgerLine {
  /** The date. */
  d: string;
  cls: ClassKind;
  /** The class of securities, or their type if there is no class. */
  kn: string;
  type: string;
  /** The distinctive numbers, such as "1–100". */
  dist: string;
  /** The certificate's number. */
  cert: string;
  /** The id of the allotment or transfer. */
  id: string;
  /** The text of the line, such as "Transfer to Vikram Shah". */
  what: string;
  /** The number of securities, negative if the holder transferred them. */
  q: number;
}

export interface MemberHolder {
  /** See `hkey`. */
  key: string;
  folio: string;
  name: string;
  /** The numbers of equity shares, preference shares and debentures. */
  eq: number;
  pref: number;
  deb: number;
  /** The number of shares. Debentures aren't shares. */
  total: number;
  entries: MemberLedgerLine[];
  /** The number of securities by class. The key is empty for securities without a class. */
  byClass: Record<ClassKind, Map<string, number>>;
  /**
   * The numbers of dematerialised (`dm`) and physical (`ph`) securities, and of those for which the form isn't known
   * (`un`). By class, or by type for securities without a class.
   */
  form: Map<string, { dm: number; ph: number; un: number }>;
}

export interface MemberRegister {
  /** All holders up to the date, in the order of their first securities. Some may have sold everything since then. */
  rows: readonly MemberHolder[];
  /** The totals of all holders. */
  T: Readonly<Record<ClassKind | "total", number>>;
  /** The paid-up capital in rupees: the face value of all shares. */
  paidUp: number;
  /** The number of securities by class, or by type for securities without a class. */
  K: ReadonlyMap<string, { type: string; qty: number }>;
}

type ClassQuantity = [secClass: string, q: number];

/** Securities that a holder receives or transfers. An allotment is one movement, a transfer two. */
interface Movement {
  entry: RegisterEntry;
  date: string;
  cls: ClassKind;
  key: string;
  folio: string;
  name: string;
  /** The number of securities, negative for the transferor. */
  q: number;
  what: string;
  /** The number of securities by class. The class is empty if it isn't known. */
  quantities: readonly ClassQuantity[];
  /** The amount by which an allotment increases the paid-up capital. 0 for debentures. */
  paidUpCapital?: number;
  /** The position among all movements, by date. */
  position: number;
}

/** Returns the keys of the values that are missing. */
const listMissing = (requiredValues: Readonly<Record<string, unknown>>) =>
  Object.keys(requiredValues).filter((key) => !requiredValues[key]);

const missingInAllotment = (entry: RegisterEntry, ctx: RulesContext) =>
  listMissing({
    [entry.allotType === "Subscribers to MoA" ? "incDate" : "allotDate"]: isDate(allotmentDate(entry, ctx)),
    secType: str(entry.secType),
    qty: num(entry.qty),
    allottee: str(entry.allottee) || str(entry.folio),
  });

const missingInTransfer = (entry: RegisterEntry) =>
  listMissing({
    approvalDate: isDate(transferDate(entry)),
    secType: str(entry.secType),
    qty: num(entry.qty),
    transferor: str(entry.transferor) || str(entry.folioFrom),
    transferee: tName(entry) || str(entry.folioTo),
  });

/** Reports the fields that must be filled before an allotment or a transfer is in the register of members. */
export function missingValuesCheck(
  { key, fields }: RegisterDef,
  entry: RegisterEntry,
  ctx: RulesContext,
  bad: (message: string) => void,
) {
  if (str(entry.secType) && !clsOf(entry.secType)) return;
  const missing = key === "allot" ? missingInAllotment(entry, ctx) : missingInTransfer(entry);
  const labels = missing.map((key) => [...fields, ...COMPANY_FIELDS].find(({ k }) => k === key)?.l);
  if (labels.length) bad(`Not in the register of members yet. Still missing: ${labels.join(", ")}`);
}

/** The movements from all complete allotments and transfers, by date. On the same date, allotments come first. */
const listMovements = memoizeByContext((ctx): readonly Movement[] => {
  const movements: Movement[] = [];
  const add = (
    entry: RegisterEntry,
    date: string,
    [folio, name, q, what]: [unknown, string, number, string],
    paidUpCapital?: number,
  ) => {
    const cls = clsOf(entry.secType);
    if (!cls) return;
    movements.push({
      entry,
      date,
      cls,
      key: hkey(folio, name),
      folio: str(folio),
      name,
      q,
      what,
      quantities: [],
      paidUpCapital,
      position: 0,
    });
  };
  for (const entry of ctx.all("allot")) {
    if (missingInAllotment(entry, ctx).length) continue;
    const q = num(entry.qty);
    const what = `Allotment (${str(entry.allotType) || "—"})`;
    const paidUpCapital = clsOf(entry.secType) === "deb" ? 0 : removeFloatError(q * num(entry.fv));
    add(entry, allotmentDate(entry, ctx), [entry.folio, str(entry.allottee), q, what], paidUpCapital);
  }
  for (const entry of ctx.all("transfer")) {
    if (missingInTransfer(entry).length) continue;
    const date = transferDate(entry);
    const from = str(entry.transferor);
    const to = tName(entry);
    add(entry, date, [entry.folioFrom, from, -num(entry.qty), `Transfer to ${to || "—"}`]);
    add(entry, date, [entry.folioTo, to, num(entry.qty), `Transfer from ${from || "—"}`]);
  }
  const sorted = sortByText(movements, ({ date }) => date);
  for (const [position, movement] of sorted.entries()) movement.position = position;
  assignClasses(ctx, sorted);
  return sorted;
});

const addToBalance = (balances: Map<string, number>, key: string, quantity: number) =>
  balances.set(key, removeFloatError((balances.get(key) ?? 0) + quantity));

/**
 * Finds the classes of the securities in each movement. An entry may not name the class, for example because it is
 * older than the company's classes:
 *
 * - A transfer without a class is of the same class as its certificate, if this is known. The transferee receives
 *   securities of the classes that the transferor gives.
 * - If a transferor has too few securities of the class, the others are taken from their securities without a class.
 */
function assignClasses(ctx: RulesContext, movements: readonly Movement[]) {
  const { byNo } = certificatesOn(ctx);
  const balances = new Map<string, Map<string, number>>();
  // The class names, spelled as in their first entry.
  const spellings = new Map<string, string>();
  let previous: Movement | undefined;
  for (const movement of movements) {
    const { entry, cls, key, q } = movement;
    const lodgedCertificate =
      q < 0 && byNo.get(norm(entry.certNo))?.find(({ sec }) => sec === str(entry.secType));
    const enteredClass = str(entry.secClass) || (lodgedCertificate ? lodgedCertificate.cls : "");
    const secClass = spellings.get(norm(enteredClass)) ?? enteredClass;
    spellings.set(norm(secClass), secClass);
    const holderBalances = balances.get(`${cls} ${key}`) ?? new Map<string, number>();
    balances.set(`${cls} ${key}`, holderBalances);
    // The transferor's movement is always directly before the transferee's.
    const transferorQuantities = !secClass && previous?.entry === entry ? previous.quantities : undefined;
    const requested = transferorQuantities?.map(([name, quantity]): ClassQuantity => [name, -quantity]) ?? [
      [secClass, q] as const,
    ];
    movement.quantities = requested.flatMap(([name, quantity]) =>
      changeBalances(holderBalances, name, quantity),
    );
    previous = movement;
  }
}

/**
 * Changes a holder's balances by `q` securities, and returns the changes by class. Securities are taken from `secClass`
 * first, and then from those without a class. If `secClass` is empty, they are taken from any class. Received
 * securities first settle negative balances, in the same order.
 */
function changeBalances(balances: Map<string, number>, secClass: string, q: number): ClassQuantity[] {
  const changes: ClassQuantity[] = [];
  let remaining = q;
  for (const name of new Set([secClass, ...(secClass ? [""] : balances.keys())])) {
    const balance = balances.get(name) ?? 0;
    if (balance * remaining >= 0) continue;
    const change = Math.abs(balance) < Math.abs(remaining) ? -balance : remaining;
    changes.push([name, change]);
    remaining = removeFloatError(remaining - change);
  }
  if (remaining) changes.push([secClass, remaining]);
  for (const [name, quantity] of changes) addToBalance(balances, name, quantity);
  return changes;
}

/** The register of members on a date, or after all recorded allotments and transfers if there is no date. */
export const members = memoizeByContextAndDay((ctx, asOf): MemberRegister => {
  const holders = new Map<string, MemberHolder>();
  const K = new Map<string, { type: string; qty: number }>();
  let paidUp = 0;
  for (const { entry, date, cls, key, folio, name, q, what, quantities, paidUpCapital } of listMovements(
    ctx,
  )) {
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
    for (const [secClass, quantity] of quantities) {
      const kn = secClass || type;
      addToBalance(holder.byClass[cls], secClass, quantity);
      const form = holder.form.get(kn) ?? { dm: 0, ph: 0, un: 0 };
      form[entry.caEffect === "Yes" ? "dm" : entry.caEffect === "No" ? "ph" : "un"] += quantity;
      holder.form.set(kn, form);
      K.set(kn, { type, qty: removeFloatError((K.get(kn)?.qty ?? 0) + quantity) });
    }
    paidUp = removeFloatError(paidUp + (paidUpCapital ?? 0));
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

/** Whether a holder transferred more securities of a class than they had. */
export const hasNegativeBalance = ({ byClass }: MemberHolder): boolean =>
  Object.values(byClass).some((balances) => [...balances.values()].some((q) => q < 0));

/** Whether a holder has at least 10% of the shares. Such a holder may have a significant beneficial owner. */
export const holdsTenPercent = ({ total }: MemberHolder, { T }: MemberRegister): boolean =>
  T.total > 0 && total * 10 >= T.total;

/**
 * Selects the movements up to a date, without those of one entry. Checks of an entry use this to compare it with the
 * rest of the register, which is much faster than building the register again for each entry.
 */
interface MovementFilter {
  asOf: string;
  /** The id of the entry to leave out. Undefined for a new entry. */
  exceptId: string | undefined;
}
const isIncluded =
  ({ asOf, exceptId }: MovementFilter) =>
  ({ date, entry }: Movement) =>
    date <= asOf && (exceptId === undefined || entry.id !== exceptId);

const groupMovements = memoizeByContext((ctx) => {
  const byHolderKey = new Map<string, Movement[]>();
  const keysByName = new Map<string, Set<string>>();
  for (const movement of listMovements(ctx)) {
    const { key, name } = movement;
    const movements = byHolderKey.get(key);
    if (movements) movements.push(movement);
    else byHolderKey.set(key, [movement]);
    if (name) keysByName.set(norm(name), (keysByName.get(norm(name)) ?? new Set()).add(key));
  }
  return { byHolderKey, keysByName };
});

/** Finds the movements of the holder with this folio, or of the first holder with this name if there is none. */
function findMovements(
  ctx: RulesContext,
  folio: unknown,
  name: unknown,
  filter: MovementFilter,
): readonly Movement[] {
  const { byHolderKey, keysByName } = groupMovements(ctx);
  const findByKey = (key: string) => byHolderKey.get(key)?.filter(isIncluded(filter)) ?? [];
  const ownMovements = findByKey(hkey(folio, name));
  if (ownMovements.length) return ownMovements;
  const normalizedName = norm(name);
  const namesakes = [...(keysByName.get(normalizedName) ?? [])]
    .map(findByKey)
    .filter((movements) => norm(movements.find((movement) => movement.name)?.name) === normalizedName);
  return namesakes.sort(([a], [b]) => a.position - b.position)[0] ?? [];
}

/** Whether securities may be of the requested class. Both classes can be empty, which means that they aren't known. */
const mayBeOfClass = (secClass: string, requestedClass: unknown) =>
  !secClass || !norm(requestedClass) || norm(secClass) === norm(requestedClass);

/** The number of securities that a holder can transfer: those that may be of `secClass`, or all if it is empty. */
export function balanceOf(
  ctx: RulesContext,
  folio: unknown,
  name: unknown,
  cls: ClassKind,
  filter: MovementFilter,
  secClass = "",
): number {
  const quantities = findMovements(ctx, folio, name, filter).flatMap((movement) =>
    movement.cls === cls ? movement.quantities : [],
  );
  return quantities.reduce(
    (sum, [name, q]) => (mayBeOfClass(name, secClass) ? removeFloatError(sum + q) : sum),
    0,
  );
}

export function findHolderByName(ctx: RulesContext, name: unknown, asOf: string): MemberHolder | undefined {
  const [movement] = findMovements(ctx, "", name, { asOf, exceptId: undefined });
  return movement && members(ctx, asOf).rows.find(({ key }) => key === movement.key);
}

interface NumberRange {
  from: number;
  to: number;
}

/** Returns the parts of `range` that are outside of `from` to `to`. */
const subtractRange = (range: NumberRange, { from, to }: NumberRange): NumberRange | NumberRange[] =>
  range.to < from || range.from > to
    ? range
    : [
        { from: range.from, to: from - 1 },
        { from: to + 1, to: range.to },
      ].filter((rest) => rest.from <= rest.to);

/** Finds the transferor's other movements of the type and class of securities in a transfer. */
const findTransferorMovements = (
  ctx: RulesContext,
  { id, folioFrom, transferor, secType, secClass }: RegisterEntry,
) =>
  findMovements(ctx, folioFrom, transferor, { asOf: "9999-12-31", exceptId: id }).filter(
    ({ entry, quantities }) =>
      (!str(secType) || entry.secType === secType) &&
      quantities.some(([name]) => mayBeOfClass(name, secClass)),
  );

/** Suggests the face value of the securities that the transferor received last. */
export const suggestFaceValue = (ctx: RulesContext, transfer: RegisterEntry): unknown =>
  findTransferorMovements(ctx, transfer).findLast(({ entry, q }) => q > 0 && str(entry.fv))?.entry.fv;

/**
 * Suggests the first distinctive number for a transfer: the start of the last range that the transferor still has and
 * that is large enough. Returns 0 if this range isn't known.
 */
export function suggestDistFrom(ctx: RulesContext, transfer: RegisterEntry): number {
  let remaining: NumberRange[] = [];
  for (const { entry, q } of findTransferorMovements(ctx, transfer)) {
    const from = num(entry.distFrom);
    const to = num(entry.distTo) || from + Math.abs(q) - 1;
    if (q > 0 && from) remaining.push({ from, to });
    if (q > 0) continue;
    // After a transfer without distinctive numbers, it isn't known which numbers the holder still has.
    remaining = from ? remaining.flatMap((range) => subtractRange(range, { from, to })) : [];
  }
  return remaining.findLast((range) => range.to - range.from + 1 >= num(transfer.qty))?.from ?? 0;
}

const listPaidUpCapital = memoizeByContext((ctx) => {
  let total = 0;
  const byDay = new Map<string, number>();
  const byEntry = new Map<string | undefined, Movement>();
  for (const movement of listMovements(ctx)) {
    if (!movement.paidUpCapital) continue;
    total = removeFloatError(total + movement.paidUpCapital);
    byDay.set(movement.date, total);
    byEntry.set(movement.entry.id, movement);
  }
  return { byDay, days: [...byDay.keys()], byEntry };
});

/** The paid-up capital on a date, without the allotment `exceptId`. */
export function paidUpOn(ctx: RulesContext, { asOf, exceptId }: MovementFilter): number {
  const { byDay, days, byEntry } = listPaidUpCapital(ctx);
  const paidUp = byDay.get(asOf) ?? byDay.get(days.findLast((day) => day <= asOf) ?? "") ?? 0;
  const ownAllotment = exceptId === undefined ? undefined : byEntry.get(exceptId);
  return ownAllotment?.paidUpCapital && ownAllotment.date <= asOf
    ? removeFloatError(paidUp - ownAllotment.paidUpCapital)
    : paidUp;
}
