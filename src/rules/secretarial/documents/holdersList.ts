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

/** The kinds of lists, with the types of securities that each contains and its heading. */
const LIST_TYPES = new Map<string, { kinds: ClassKind[]; heading: string }>([
  ["Equity Shares", { kinds: ["eq"], heading: "LIST OF EQUITY SHAREHOLDERS" }],
  ["Preference Shares", { kinds: ["pref"], heading: "LIST OF PREFERENCE SHAREHOLDERS" }],
  ["Debentures", { kinds: ["deb"], heading: "LIST OF DEBENTURE HOLDERS" }],
  ["All other securities", { kinds: ["pref", "deb"], heading: "LIST OF OTHER SECURITY HOLDERS" }],
]);
const listTypeOf = (type: unknown) => LIST_TYPES.get(str(type)) ?? LIST_TYPES.get("All other securities")!;

/** Returns "Class A" for the classes "A" and "Class A". */
function classTitle(secClass: unknown): string {
  const name = str(secClass);
  if (!name || name === ALL_CLASSES) return "";
  return /\bclass\b/i.test(name) ? name : `Class ${name}`;
}

/** The options for the class of securities: all classes of the type in the registers. */
function classOpts(type: unknown, ctx: RulesContext): string[] {
  const types = str(type) ? listTypeOf(type).kinds.map((kind) => TN[kind]) : SEC;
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
 * The face value of one security of a class, from the class's entry or else from its first allotment. If a class has no
 * allotments, its securities were allotted before the class was added, so the first allotment without a class counts.
 */
function faceValue(ctx: RulesContext, type: string, secClass: string): number {
  const ownClass = ctx
    .all("classes")
    .find((known) => known.secType === type && norm(known.name) === norm(secClass));
  const findAllotments = (name: string) =>
    ctx.all("allot").filter((entry) => entry.secType === type && norm(entry.secClass) === norm(name));
  const ofClass = findAllotments(secClass);
  const first = (ofClass.length ? ofClass : findAllotments("")).find(({ fv }) => num(fv));
  return (secClass && num(ownClass?.fv)) || num(first?.fv);
}

/** Lists the holders of a type of securities on a date. Percentages refer to all classes, even if one is selected. */
function holdersTable(ctx: RulesContext, type: unknown, secClass: unknown, asOf: unknown): TableBlock {
  const holders = members(ctx, isDate(asOf) ? asOf : today()).rows.toSorted(
    (one, other) => compareNaturally(one.folio, other.folio) || compareNaturally(one.name, other.name),
  );
  const { kinds } = listTypeOf(type);
  const isListed = (name: string) => secClass === ALL_CLASSES || norm(name) === norm(secClass);
  let count = 0;
  let value = 0;
  const rows: string[][] = [];
  for (const kind of kinds) {
    const held = holders.flatMap((holder) =>
      [...holder.byClass[kind]].flatMap(([name, number]) => (number > 0 ? [{ holder, name, number }] : [])),
    );
    // Finds the face value only once for each class, because there can be thousands of holders.
    const names = new Set(held.map(({ name }) => name));
    const faceValues = new Map([...names].map((name) => [name, faceValue(ctx, TN[kind], name)]));
    const total = held.reduce((sum, { number }) => removeFloatError(sum + number), 0);
    for (const { holder, name, number } of held) {
      if (!isListed(name)) continue;
      const securityFaceValue = faceValues.get(name) ?? 0;
      count = removeFloatError(count + number);
      value = removeFloatError(value + number * securityFaceValue);
      rows.push([
        String(rows.length + 1),
        holder.name || "—",
        TN[kind],
        name || "—",
        inr(number),
        securityFaceValue ? inr(securityFaceValue) : "—",
        securityFaceValue ? inr(removeFloatError(number * securityFaceValue)) : "—",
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
      ? ["", "Total", "", "", kinds.length === 1 ? inr(count) : "", "", inr(value), ""]
      : undefined,
  };
}

/** Caches the tables, because the list is created again after every change in the form. */
const tableCache = memoizeByContext(() => new Map<string, TableBlock>());
function cachedHoldersTable(
  ctx: RulesContext,
  ...list: [type: unknown, secClass: unknown, asOf: unknown]
): TableBlock {
  const tables = tableCache(ctx);
  const key = JSON.stringify(list);
  const table = tables.get(key) ?? holdersTable(ctx, ...list);
  tables.set(key, table);
  return table;
}

/** The signed list of a company's shareholders or other security holders on a date. */
export const HOLDERS_LIST: DraftDef = {
  k: "list",
  title: "List of security holders",
  fields: [
    { sec: "List" },
    { k: "asOf", l: "List as on (date)", t: "date" },
    { k: "secType", l: "Type of securities", t: "select", o: [...LIST_TYPES.keys()] },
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
    const titleMarks = { b: true, u: true };
    const ofClass = classTitle(secClass) && ` (${upper(classTitle(secClass))})`;
    const table = cachedHoldersTable(ctx, secType, secClass || ALL_CLASSES, asOf);
    return [
      P(
        [
          [`${listTypeOf(secType).heading}${ofClass} OF ${name} AS ON `, titleMarks],
          ph(upper(longD(asOf)), "DATE", titleMarks),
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
