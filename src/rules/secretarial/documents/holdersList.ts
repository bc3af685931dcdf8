import { isDate, today } from "@/rules/secretarial/common/dates";
import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import {
  compareNaturally,
  inr,
  norm,
  num,
  removeFloatError,
  str,
} from "@/rules/secretarial/common/textAndNumbers";
import { type ClassKind, members, SEC } from "@/rules/secretarial/shares/members";
import { E, longD, P, ph, type TableBlock, upper } from "./blocks";
import type { DraftDef } from "./drafts";
import { lhName } from "./letterheads";
import { SIGNER_FIELDS, SIGNER_NEED, signAuto, signBlocks } from "./signing";
import { slugify } from "./slugify";

const ALL_CLASSES = "All classes";
const TN: Record<ClassKind, string> = { eq: SEC[0], pref: SEC[1], deb: SEC[2] };

/** What is listed together, and the heading of such a list. */
const LISTS = new Map<string, { cats: ClassKind[]; heading: string }>([
  ["Equity Shares", { cats: ["eq"], heading: "LIST OF EQUITY SHAREHOLDERS" }],
  ["Preference Shares", { cats: ["pref"], heading: "LIST OF PREFERENCE SHAREHOLDERS" }],
  ["Debentures", { cats: ["deb"], heading: "LIST OF DEBENTURE HOLDERS" }],
  ["All other securities", { cats: ["pref", "deb"], heading: "LIST OF OTHER SECURITY HOLDERS" }],
]);
const listFor = (type: unknown) => LISTS.get(str(type)) ?? LISTS.get("All other securities")!;

/** "Class A" of a class that is called "A", or so already. */
function classTitle(secClass: unknown): string {
  const name = str(secClass);
  if (!name || name === ALL_CLASSES) return "";
  return /\bclass\b/i.test(name) ? name : `Class ${name}`;
}

/** The classes of a type that the registers know. */
function classOpts(type: unknown, ctx: RulesContext): string[] {
  const types = str(type) ? listFor(type).cats.map((cat) => TN[cat]) : SEC;
  const ofType = ({ secType }: RegisterEntry) => types.some((known) => known === secType);
  const names = [
    ...ctx
      .all("classes")
      .filter(ofType)
      .map(({ name }) => str(name)),
    ...ctx
      .all("allot")
      .filter(ofType)
      .map(({ secClass }) => str(secClass)),
  ];
  return [...new Set([ALL_CLASSES, ...names.filter(Boolean)])];
}

/**
 * What one security of a class is worth: as the class says, or else its first allotment. Those of a class that was never
 * allotted were allotted without one.
 */
function faceValue(ctx: RulesContext, type: string, secClass: string): number {
  const own = ctx
    .all("classes")
    .find((known) => known.secType === type && norm(known.name) === norm(secClass));
  const allotted = (name: string) =>
    ctx.all("allot").filter((entry) => entry.secType === type && norm(entry.secClass) === norm(name));
  const ofClass = allotted(secClass);
  const first = (ofClass.length ? ofClass : allotted("")).find(({ fv }) => num(fv));
  return (secClass && num(own?.fv)) || num(first?.fv);
}

/** Who holds securities of a type on a day. Percentages are of all its classes, also when one is listed. */
function holdersTable(ctx: RulesContext, type: unknown, secClass: unknown, asOf: unknown): TableBlock {
  const holders = members(ctx, isDate(asOf) ? asOf : today()).rows.toSorted(
    (one, other) => compareNaturally(one.folio, other.folio) || compareNaturally(one.name, other.name),
  );
  const { cats } = listFor(type);
  const isMeant = (name: string) => secClass === ALL_CLASSES || norm(name) === norm(secClass);
  let count = 0;
  let value = 0;
  const rows: string[][] = [];
  for (const cat of cats) {
    const held = holders.flatMap((holder) =>
      [...holder.byClass[cat]].flatMap(([name, number]) => (number > 0 ? [{ holder, name, number }] : [])),
    );
    // Thousands may hold securities of a few classes.
    const names = new Set(held.map(({ name }) => name));
    const faces = new Map([...names].map((name) => [name, faceValue(ctx, TN[cat], name)]));
    const total = held.reduce((sum, { number }) => removeFloatError(sum + number), 0);
    for (const { holder, name, number } of held) {
      if (!isMeant(name)) continue;
      const face = faces.get(name) ?? 0;
      count = removeFloatError(count + number);
      value = removeFloatError(value + number * face);
      rows.push([
        String(rows.length + 1),
        holder.name || "—",
        TN[cat],
        name || "—",
        inr(number),
        face ? inr(face) : "—",
        face ? inr(removeFloatError(number * face)) : "—",
        `${((number / total) * 100).toFixed(2)}%`,
      ]);
    }
  }
  return {
    kind: "table",
    cols: [
      { h: "Sl No.", w: 7, a: "c" },
      { h: "Name of security holder", w: 21 },
      { h: "Type of security held", w: 14 },
      { h: "Class of security", w: 10 },
      { h: "No. of securities", w: 12, a: "r" },
      { h: "Face value (₹)", w: 9, a: "r" },
      { h: "Total value (₹)", w: 13, a: "r" },
      { h: "Percentage of holding", w: 14, a: "r" },
    ],
    rows,
    foot: rows.length
      ? ["", "Total", "", "", cats.length === 1 ? inr(count) : "", "", inr(value), ""]
      : undefined,
  };
}

/** A list of thousands stays the same while somebody fills in who signs it. */
const knownTables = memoizeByContext(() => new Map<string, TableBlock>());
function knownTable(
  ctx: RulesContext,
  ...list: [type: unknown, secClass: unknown, asOf: unknown]
): TableBlock {
  const tables = knownTables(ctx);
  const key = JSON.stringify(list);
  const table = tables.get(key) ?? holdersTable(ctx, ...list);
  tables.set(key, table);
  return table;
}

/** Who holds a company's securities on a day. */
export const HOLDERS_LIST: DraftDef = {
  k: "list",
  title: "List of security holders",
  fields: [
    { sec: "List" },
    { k: "asOf", l: "List as on (date)", t: "date" },
    { k: "secType", l: "Type of securities", t: "select", o: [...LISTS.keys()] },
    {
      k: "secClass",
      l: "Class of securities",
      t: "select",
      o: ({ secType }, ctx) => classOpts(secType, ctx),
    },
    ...SIGNER_FIELDS("list"),
  ],
  need: () => ["asOf", "secType", "secClass", ...SIGNER_NEED],
  init: () => ({ asOf: today(), signDate: today(), secType: SEC[0], secClass: ALL_CLASSES }),
  auto(values, changed, ctx) {
    if (changed === "secType") values.secClass = ALL_CLASSES;
    signAuto(values, changed, ctx);
  },
  dateKey: "asOf",
  blocks({ asOf, secType, secClass, ...signer }, ctx) {
    const name = lhName(ctx, asOf);
    const look = { b: true, u: true };
    const ofClass = classTitle(secClass) && ` (${upper(classTitle(secClass))})`;
    const table = knownTable(ctx, secType, secClass || ALL_CLASSES, asOf);
    return [
      P(
        [
          [`${listFor(secType).heading}${ofClass} OF ${name} AS ON `, look],
          ph(upper(longD(asOf)), "DATE", look),
        ],
        { align: "center" },
      ),
      E(),
      table.rows.length ? table : P([["No holders of these securities are recorded as on this date."]]),
      E(),
      E(),
      ...signBlocks(signer, name),
    ];
  },
  file: ({ secType, secClass }) => `${slugify(`${secType || "securities"} ${classTitle(secClass)}`)}-holders`,
};
