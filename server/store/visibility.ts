import { EMPTY_LIST, fieldColumn, lookupTableName } from "./database";
import { type TableName, tableOf } from "./tables";
import type { VisibilityRule } from "./tables/table";

/** The ids of the staff members whose records are meant, or "all" for every record. */
export type StaffFilter = "all" | ReadonlySet<string>;

/** Limits what the caller may see, edit and add. Each filter is called only for tables with a visibility rule. */
export interface RecordAccess {
  readFilter: (table: TableName) => StaffFilter;
  editFilter: (table: TableName) => StaffFilter;
  /** The staff members to whose records the caller may add child records. */
  addFilter: (table: TableName) => StaffFilter;
  /** Set for a client's contact in the portal, who can access only the data of these clients. */
  clients?: ReadonlySet<string>;
}
export const FULL_ACCESS: RecordAccess = {
  readFilter: () => "all",
  editFilter: () => "all",
  addFilter: () => "all",
};

/** An SQL condition for the records of one table. `reads` contains the other tables that it uses. */
export interface RecordCondition {
  sql: string;
  values: string[];
  reads: TableName[];
}

/**
 * The condition for records that belong to the staff members of a filter, either directly or through their parents.
 * Undefined if the filter allows all records.
 *
 * The strategy "each" checks every record on its own, which is cheap for a few. For a long list, "together" is far
 * cheaper: it collects the allowed ids once.
 */
export function accessCondition(
  tableName: TableName,
  getStaffFilter: (table: TableName) => StaffFilter,
  strategy: "each" | "together" = "each",
  groupMatch: "any" | "all" = "any",
): RecordCondition | undefined {
  const { visibility, groupLinks } = tableOf(tableName);
  if (groupLinks) return groupCondition(tableName, groupLinks, getStaffFilter, strategy, groupMatch);
  if (!visibility) {
    const conditions = parentConditions(tableName, getStaffFilter, strategy, groupMatch);
    return conditions.length > 0 ? joinConditions(conditions, "AND") : undefined;
  }
  const staffFilter = getStaffFilter(tableName);
  if (staffFilter === "all") return undefined;
  const { assigned, unassigned } = staffConditions(
    tableName,
    visibility,
    JSON.stringify([...staffFilter]),
    strategy,
  );
  if (!visibility.isSharedIfUnassigned) return assigned;
  // Only a few records are unassigned, so each one's parents are checked on their own.
  return joinConditions(
    [
      assigned,
      joinConditions([unassigned, ...parentConditions(tableName, getStaffFilter, "each", groupMatch)], "AND"),
    ],
    "OR",
  );
}

/**
 * The condition for records that group others: the caller needs access to any (or to all) of the clients in a client
 * group.
 */
function groupCondition(
  tableName: TableName,
  [link, field]: readonly [string, string],
  getStaffFilter: (table: TableName) => StaffFilter,
  strategy: "each" | "together",
  groupMatch: "any" | "all",
): RecordCondition | undefined {
  const linkTable = link as TableName;
  const parent = tableOf(linkTable).parents[field];
  const condition = accessCondition(parent, getStaffFilter, strategy);
  if (!condition) return undefined;
  // The links of a deleted group were deleted with it. They still decide who sees the group in the audit log.
  const links = `SELECT 1 FROM "${linkTable}"
    WHERE "${linkTable}".${fieldColumn(parentField(tableName, linkTable))} = "${tableName}".id AND "${linkTable}".deleted = "${tableName}".deleted`;
  const isAllowed = idCondition(parent, condition, `"${linkTable}".${fieldColumn(field)}`, strategy);
  const sql =
    groupMatch === "all"
      ? `NOT EXISTS (${links} AND NOT ${isAllowed})`
      : `(NOT EXISTS (${links}) OR EXISTS (${links} AND ${isAllowed}))`;
  return { ...condition, sql, reads: [linkTable, parent, ...condition.reads] };
}

/** Checks that `id` belongs to a record of `table` that meets the condition. */
const idCondition = (
  table: TableName,
  { sql }: RecordCondition,
  id: string,
  strategy: "each" | "together",
): string =>
  strategy === "each"
    ? `EXISTS (SELECT 1 FROM "${table}" WHERE "${table}".id = ${id} AND ${sql})`
    : `${id} IN (SELECT "${table}".id FROM "${table}" WHERE ${sql})`;

/** The field of the child table that contains the parent's id. */
const parentField = (parentTable: TableName, childTable: TableName): string =>
  Object.entries(tableOf(childTable).parents).find(([, table]) => table === parentTable)![0];

/** One condition for each parent table that limits access. A record without that parent is allowed. */
function parentConditions(
  tableName: TableName,
  getStaffFilter: (table: TableName) => StaffFilter,
  strategy: "each" | "together",
  groupMatch: "any" | "all",
): RecordCondition[] {
  return Object.entries(tableOf(tableName).parents).flatMap(([field, parent]) => {
    const condition = accessCondition(parent, getStaffFilter, strategy, groupMatch);
    if (!condition) return [];
    const id = `"${tableName}".${fieldColumn(field)}`;
    const sql = `(${id} IS NULL OR ${idCondition(parent, condition, id, strategy)})`;
    return [{ ...condition, sql, reads: [parent, ...condition.reads] }];
  });
}

/**
 * The condition for records that a contact of these clients sees in the portal. Undefined if they see the whole table.
 */
export function portalCondition(
  clients: ReadonlySet<string>,
  tableName: TableName,
): RecordCondition | undefined {
  const { portal, parents } = tableOf(tableName);
  if (portal === "all") return undefined;
  if (portal && tableName === "clients") {
    const ids = JSON.stringify([...clients]);
    return { sql: `"clients".id IN (SELECT value FROM json_each(?))`, values: [ids], reads: [] };
  }
  const conditions = Object.entries(portal ? parents : {}).flatMap(([field, parent]) => {
    const condition = portalCondition(clients, parent);
    if (!condition) return [];
    // A record without a parent belongs to no client, so contacts don't see it, although the staff do.
    const sql = `"${tableName}".${fieldColumn(field)} IN (SELECT "${parent}".id FROM "${parent}" WHERE ${condition.sql})`;
    return [{ ...condition, sql, reads: [parent, ...condition.reads] }];
  });
  return conditions.length > 0 ? joinConditions(conditions, "AND") : { sql: "false", values: [], reads: [] };
}

const joinConditions = (conditions: RecordCondition[], word: "AND" | "OR"): RecordCondition => ({
  sql: `(${conditions.map(({ sql }) => sql).join(` ${word} `)})`,
  values: conditions.flatMap(({ values }) => values),
  reads: conditions.flatMap(({ reads }) => reads),
});

/** Conditions for records that are assigned to any of these staff members, and for those assigned to none at all. */
function staffConditions(
  tableName: TableName,
  { staffFields, staffLinks = {} }: VisibilityRule,
  staffIds: string,
  strategy: "each" | "together",
): { assigned: RecordCondition; unassigned: RecordCondition } {
  const { lists } = tableOf(tableName);
  const record = `"${tableName}".id`;
  /**
   * Where a record's staff ids are: in a `value` of the record, or in `rows` of another table that contain the record's
   * id in `link`.
   */
  const ownFields = staffFields.map((field) => {
    if (field === "id") return { value: record };
    if (!lists.includes(field)) return { value: `"${tableName}".${fieldColumn(field)}` };
    const lookupTable = lookupTableName(tableName, field);
    return {
      value: `${lookupTable}.value`,
      rows: `${lookupTable} WHERE true`,
      link: `${lookupTable}.id`,
      emptyValue: EMPTY_LIST,
    };
  });
  const linkedFields = Object.entries(staffLinks).map(([child, field]) => {
    return {
      value: `"${child}".${fieldColumn(field)}`,
      rows: `"${child}" WHERE "${child}".deleted = 0`,
      link: `"${child}".${fieldColumn(parentField(tableName, child as TableName))}`,
    };
  });
  const all: { value: string; rows?: string; link?: string; emptyValue?: string }[] = [
    ...ownFields,
    ...linkedFields,
  ];
  const reads = Object.keys(staffLinks) as TableName[];

  const existsIn = (rows: string, link: string, rowCondition: string) =>
    strategy === "each"
      ? `EXISTS (SELECT 1 FROM ${rows} AND ${link} = ${record} AND ${rowCondition})`
      : `${record} IN (SELECT ${link} FROM ${rows} AND ${rowCondition})`;
  const isAssigned = all.map(({ value, rows, link = record }) => {
    const isInStaff = `${value} IN (SELECT value FROM json_each(?))`;
    const isOwnValue = !rows && strategy === "each";
    const sql = isOwnValue ? isInStaff : existsIn(rows ?? `"${tableName}" WHERE true`, link, isInStaff);
    return { sql, values: [staffIds], reads };
  });
  const isUnassigned = all.map(({ value, rows, link = record, emptyValue }) => {
    if (!rows) return { sql: `${value} IS NULL`, values: [], reads };
    const sql =
      emptyValue === undefined
        ? `NOT ${existsIn(rows, link, "true")}`
        : existsIn(rows, link, `${value} = '${emptyValue}'`);
    return { sql, values: [], reads };
  });
  return { assigned: joinConditions(isAssigned, "OR"), unassigned: joinConditions(isUnassigned, "AND") };
}
