import { column, listTable, NO_ENTRY } from "./database";
import { type TableName, tableOf } from "./tables";
import type { SightRule } from "./tables/table";

/** Whose records are meant: everybody's, or those of these members of the staff. */
export type People = "all" | ReadonlySet<string>;

/** Whose records somebody sees, and whose he may change. Asked for tables that have a rule of their own. */
export interface Reach {
  sees: (table: TableName) => People;
  covers: (table: TableName) => People;
  /** Under whose records he may put new ones. */
  addsTo: (table: TableName) => People;
  /** Set for a client's contact: he sees and changes what lies under these clients, and nothing else. */
  clients?: ReadonlySet<string>;
}
export const EVERYTHING: Reach = { sees: () => "all", covers: () => "all", addsTo: () => "all" };

/** A condition on the records of one table, with the tables that it looks into. */
export interface Condition {
  sql: string;
  values: string[];
  reads: TableName[];
}

/**
 * What the records fulfil that belong to the people who count for their kind. Undefined when all of them do. Asked for
 * `each` record alone it costs next to nothing; for a long list it is far cheaper to gather theirs once.
 */
export function belonging(
  name: TableName,
  people: (root: TableName) => People,
  asked: "each" | "together" = "each",
  gathered: "any" | "all" = "any",
): Condition | undefined {
  const { sight, gathers } = tableOf(name);
  if (gathers) return gathering(name, gathers, people, asked, gathered);
  if (!sight) {
    const above = seenAbove(name, people, asked, gathered);
    return above.length > 0 ? joined(above, "AND") : undefined;
  }
  const theirs = people(name);
  if (theirs === "all") return undefined;
  const { named, unnamed } = byPeople(name, sight, JSON.stringify([...theirs]), asked);
  if (!sight.sharesNobodys) return named;
  // Few are nobody's.
  return joined([named, joined([unnamed, ...seenAbove(name, people, "each", gathered)], "AND")], "OR");
}

/** What a record fulfils of which any or all that it gathers belong to the people who count for these. */
function gathering(
  name: TableName,
  [link, field]: readonly [string, string],
  people: (root: TableName) => People,
  asked: "each" | "together",
  gathered: "any" | "all",
): Condition | undefined {
  const below = link as TableName;
  const parent = tableOf(below).of[field];
  const condition = belonging(parent, people, asked);
  if (!condition) return undefined;
  // What a deleted record gathered went with it, and still says who may read of it.
  const links = `SELECT 1 FROM "${below}"
    WHERE "${below}".${column(linkTo(name, below))} = "${name}".id AND "${below}".deleted = "${name}".deleted`;
  const isTheirs = isAmong(parent, condition, `"${below}".${column(field)}`, asked);
  const sql =
    gathered === "all"
      ? `NOT EXISTS (${links} AND NOT ${isTheirs})`
      : `(NOT EXISTS (${links}) OR EXISTS (${links} AND ${isTheirs}))`;
  return { ...condition, sql, reads: [below, parent, ...condition.reads] };
}

/** Whether an id is that of a record which fulfils the condition. */
const isAmong = (table: TableName, { sql }: Condition, id: string, asked: "each" | "together"): string =>
  asked === "each"
    ? `EXISTS (SELECT 1 FROM "${table}" WHERE "${table}".id = ${id} AND ${sql})`
    : `${id} IN (SELECT "${table}".id FROM "${table}" WHERE ${sql})`;

/** The field by which the records of one table lie under those of another. */
const linkTo = (name: TableName, below: TableName): string =>
  Object.entries(tableOf(below).of).find(([, above]) => above === name)![0];

/** What a record fulfils that lies under others which belong to the people who count for these. */
function seenAbove(
  name: TableName,
  people: (root: TableName) => People,
  asked: "each" | "together",
  gathered: "any" | "all",
): Condition[] {
  return Object.entries(tableOf(name).of).flatMap(([field, parent]) => {
    const condition = belonging(parent, people, asked, gathered);
    if (!condition) return [];
    const id = `"${name}".${column(field)}`;
    const sql = `(${id} IS NULL OR ${isAmong(parent, condition, id, asked)})`;
    return [{ ...condition, sql, reads: [parent, ...condition.reads] }];
  });
}

/** What the records fulfil that a contact of these clients sees in the portal. */
export function shownTo(clients: ReadonlySet<string>, name: TableName): Condition | undefined {
  const { portal, of } = tableOf(name);
  if (portal === "all") return undefined;
  if (portal && name === "clients") {
    const ids = JSON.stringify([...clients]);
    return { sql: `"clients".id IN (SELECT value FROM json_each(?))`, values: [ids], reads: [] };
  }
  const above = Object.entries(portal ? of : {}).flatMap(([field, parent]) => {
    const condition = shownTo(clients, parent);
    if (!condition) return [];
    // One that names nothing above it lies under no client, though the staff see it.
    const sql = `"${name}".${column(field)} IN (SELECT "${parent}".id FROM "${parent}" WHERE ${condition.sql})`;
    return [{ ...condition, sql, reads: [parent, ...condition.reads] }];
  });
  return above.length > 0 ? joined(above, "AND") : { sql: "false", values: [], reads: [] };
}

const joined = (conditions: Condition[], word: "AND" | "OR"): Condition => ({
  sql: `(${conditions.map(({ sql }) => sql).join(` ${word} `)})`,
  values: conditions.flatMap(({ values }) => values),
  reads: conditions.flatMap(({ reads }) => reads),
});

/** What the records fulfil that name some of the staff, and those that name nobody. */
function byPeople(
  name: TableName,
  { people, through = {} }: SightRule,
  staff: string,
  asked: "each" | "together",
): { named: Condition; unnamed: Condition } {
  const { lists } = tableOf(name);
  const record = `"${name}".id`;
  /** Where the people of a record stand: a value of its own, or several rows that name the record in `link`. */
  const places = people.map((field) => {
    if (field === "id") return { value: record };
    if (!lists.includes(field)) return { value: `"${name}".${column(field)}` };
    const list = listTable(name, field);
    return { value: `${list}.value`, rows: `${list} WHERE true`, link: `${list}.id`, blank: NO_ENTRY };
  });
  const below = Object.entries(through).map(([child, field]) => {
    return {
      value: `"${child}".${column(field)}`,
      rows: `"${child}" WHERE "${child}".deleted = 0`,
      link: `"${child}".${column(linkTo(name, child as TableName))}`,
    };
  });
  const all: { value: string; rows?: string; link?: string; blank?: string }[] = [...places, ...below];
  const reads = Object.keys(through) as TableName[];

  const isNamedIn = (rows: string, link: string, isMeant: string) =>
    asked === "each"
      ? `EXISTS (SELECT 1 FROM ${rows} AND ${link} = ${record} AND ${isMeant})`
      : `${record} IN (SELECT ${link} FROM ${rows} AND ${isMeant})`;
  const named = all.map(({ value, rows, link = record }) => {
    const isNamed = `${value} IN (SELECT value FROM json_each(?))`;
    const isHere = !rows && asked === "each";
    const sql = isHere ? isNamed : isNamedIn(rows ?? `"${name}" WHERE true`, link, isNamed);
    return { sql, values: [staff], reads };
  });
  const unnamed = all.map(({ value, rows, link = record, blank }) => {
    if (!rows) return { sql: `${value} IS NULL`, values: [], reads };
    const sql =
      blank === undefined
        ? `NOT ${isNamedIn(rows, link, "true")}`
        : isNamedIn(rows, link, `${value} = '${blank}'`);
    return { sql, values: [], reads };
  });
  return { named: joined(named, "OR"), unnamed: joined(unnamed, "AND") };
}
