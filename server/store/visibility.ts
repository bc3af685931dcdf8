import { EMPTY_LIST, fieldColumnName, lookupTableName } from "./database";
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
 * With the strategy "check each", SQLite checks every record on its own, which is cheap for a few records. With
 * "collect ids", it first collects the ids of all allowed records, which is far cheaper for a long list.
 */
export function accessCondition(
  tableName: TableName,
  getStaffFilter: (table: TableName) => StaffFilter,
  strategy: "check each" | "collect ids" = "check each",
  groupMatch: "any" | "all" = "any",
): RecordCondition | undefined {
  const { visibility, groupLinks } = tableOf(tableName);
  if (groupLinks) return clientGroupCondition(tableName, groupLinks, getStaffFilter, strategy, groupMatch);
  if (!visibility) {
    const conditions = parentAccessConditions(tableName, getStaffFilter, strategy, groupMatch);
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
      joinConditions(
        [unassigned, ...parentAccessConditions(tableName, getStaffFilter, "check each", groupMatch)],
        "AND",
      ),
    ],
    "OR",
  );
}

/**
 * The condition for client groups: the caller needs access to any (or to all) of the group's clients. Groups without
 * clients are allowed.
 */
function clientGroupCondition(
  tableName: TableName,
  [membershipTableName, clientIdField]: readonly [string, string],
  getStaffFilter: (table: TableName) => StaffFilter,
  strategy: "check each" | "collect ids",
  groupMatch: "any" | "all",
): RecordCondition | undefined {
  const membershipTable = membershipTableName as TableName;
  const parent = tableOf(membershipTable).parents[clientIdField];
  const condition = accessCondition(parent, getStaffFilter, strategy);
  if (!condition) return undefined;
  // The memberships of a deleted group were deleted with it. They still decide who sees the group in the audit log.
  const memberships = `SELECT 1 FROM "${membershipTable}"
    WHERE "${membershipTable}".${fieldColumnName(parentField(tableName, membershipTable))} = "${tableName}".id AND "${membershipTable}".deleted = "${tableName}".deleted`;
  const isAllowed = linkedRecordCondition(
    parent,
    condition,
    `"${membershipTable}".${fieldColumnName(clientIdField)}`,
    strategy,
  );
  const sql =
    groupMatch === "all"
      ? `NOT EXISTS (${memberships} AND NOT ${isAllowed})`
      : `(NOT EXISTS (${memberships}) OR EXISTS (${memberships} AND ${isAllowed}))`;
  return { ...condition, sql, reads: [membershipTable, parent, ...condition.reads] };
}

/**
 * The SQL condition that `id` belongs to a record of `table` that meets a condition itself. `id` is the name of a
 * column.
 */
const linkedRecordCondition = (
  table: TableName,
  { sql }: RecordCondition,
  id: string,
  strategy: "check each" | "collect ids",
): string =>
  strategy === "check each"
    ? `EXISTS (SELECT 1 FROM "${table}" WHERE "${table}".id = ${id} AND ${sql})`
    : `${id} IN (SELECT "${table}".id FROM "${table}" WHERE ${sql})`;

/** The field of the child table that contains the parent's id. */
const parentField = (parentTable: TableName, childTable: TableName): string =>
  Object.entries(tableOf(childTable).parents).find(([, table]) => table === parentTable)![0];

/** One condition for each parent table that limits access. A record without that parent is allowed. */
function parentAccessConditions(
  tableName: TableName,
  getStaffFilter: (table: TableName) => StaffFilter,
  strategy: "check each" | "collect ids",
  groupMatch: "any" | "all",
): RecordCondition[] {
  return Object.entries(tableOf(tableName).parents).flatMap(([field, parent]) => {
    const condition = accessCondition(parent, getStaffFilter, strategy, groupMatch);
    if (!condition) return [];
    const id = `"${tableName}".${fieldColumnName(field)}`;
    const sql = `(${id} IS NULL OR ${linkedRecordCondition(parent, condition, id, strategy)})`;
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
    const sql = `"${tableName}".${fieldColumnName(field)} IN (SELECT "${parent}".id FROM "${parent}" WHERE ${condition.sql})`;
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
  strategy: "check each" | "collect ids",
): { assigned: RecordCondition; unassigned: RecordCondition } {
  const { lists } = tableOf(tableName);
  const record = `"${tableName}".id`;
  /**
   * Where a record's staff ids are: in a `value` of the record, or in `rows` of another table that contain the record's
   * id in `link`.
   */
  const ownFields = staffFields.map((field) => {
    if (field === "id") return { value: record };
    if (!lists.includes(field)) return { value: `"${tableName}".${fieldColumnName(field)}` };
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
      value: `"${child}".${fieldColumnName(field)}`,
      rows: `"${child}" WHERE "${child}".deleted = 0`,
      link: `"${child}".${fieldColumnName(parentField(tableName, child as TableName))}`,
    };
  });
  const all: { value: string; rows?: string; link?: string; emptyValue?: string }[] = [
    ...ownFields,
    ...linkedFields,
  ];
  const reads = Object.keys(staffLinks) as TableName[];

  const existsIn = (rows: string, link: string, rowCondition: string) =>
    strategy === "check each"
      ? `EXISTS (SELECT 1 FROM ${rows} AND ${link} = ${record} AND ${rowCondition})`
      : `${record} IN (SELECT ${link} FROM ${rows} AND ${rowCondition})`;
  const isAssigned = all.map(({ value, rows, link = record }) => {
    const isInStaff = `${value} IN (SELECT value FROM json_each(?))`;
    const isOwnValue = !rows && strategy === "check each";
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
