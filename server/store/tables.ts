import { agentTables, pendingAgentMailTables } from "./tables/agents";
import { answeredRequestTables } from "./tables/answeredRequests";
import { attendanceTables } from "./tables/attendance";
import { billingOrgTables } from "./tables/billingOrgs";
import { chatTables } from "./tables/chat";
import { clientGroupTables } from "./tables/clientGroups";
import { clientPasswordTables } from "./tables/clientPasswords";
import { clientTables } from "./tables/clients";
import { dailyAmountTables } from "./tables/dailyAmounts";
import { dscTables } from "./tables/dsc";
import { emailAccountTables } from "./tables/emailAccounts";
import { invoiceTables } from "./tables/invoices";
import { leadTables } from "./tables/leads";
import { leaveTables } from "./tables/leave";
import { licenseTables } from "./tables/licenses";
import { noteTables } from "./tables/notes";
import { noticeTables } from "./tables/notices";
import { platformTables } from "./tables/platform";
import { reimbursementTables } from "./tables/reimbursement";
import { secretarialTables } from "./tables/secretarial";
import { serviceTables } from "./tables/services";
import { settingsTables } from "./tables/settings";
import { sprintPlannerTables } from "./tables/sprintPlanner";
import { syncTables } from "./tables/sync";
import type { Table } from "./tables/table";
import { taskTables } from "./tables/tasks";
import { teamTables } from "./tables/team";
import { timesheetTables } from "./tables/timesheet";
import { todoTables } from "./tables/todos";

const all = {
  ...platformTables,
  ...teamTables,
  ...settingsTables,
  ...clientTables,
  ...clientGroupTables,
  ...clientPasswordTables,
  ...dscTables,
  ...licenseTables,
  ...leadTables,
  ...serviceTables,
  ...taskTables,
  ...sprintPlannerTables,
  ...timesheetTables,
  ...todoTables,
  ...attendanceTables,
  ...leaveTables,
  ...reimbursementTables,
  ...billingOrgTables,
  ...invoiceTables,
  ...secretarialTables,
  ...noteTables,
  ...noticeTables,
  ...chatTables,
  ...emailAccountTables,
  ...agentTables,
  ...pendingAgentMailTables,
  ...syncTables,
  ...answeredRequestTables,
  ...dailyAmountTables,
};
type Tables = typeof all;
export type TableName = keyof Tables;

/** All tables. The type check makes sure that the tables named as parents and references exist. */
export const tables = all satisfies { [N in TableName]: TableDefinition };
export const tableNames = Object.keys(tables) as TableName[];

/** A table with any type of record. */
type TableDefinition = Table<unknown, string, string, TableName>;
export const tableOf = (name: TableName): TableDefinition => tables[name];
/** Whether a table has its own rule for who may see its records, instead of that of its parents. */
export const hasVisibilityRule = (name: TableName): boolean =>
  tableOf(name).visibility !== undefined || tableOf(name).groupLinks !== undefined;
export const tablesWithVisibilityRule = tableNames.filter(hasVisibilityRule);
/** Tables in which some users see only a part of the records: because of the table's own rule, or that of a parent. */
export const restrictedTables = tableNames.filter(function isRestricted(name): boolean {
  return hasVisibilityRule(name) || Object.values(tableOf(name).parents).some(isRestricted);
});

export type RecordOf<N extends TableName> = Tables[N]["schema"]["_output"];
/** A single value, a set of accepted values, or the first and the last value of a range. */
type WhereValue<V> = V | ReadonlySet<V> | readonly [first: V & string, last: V & string];
/** Selects records by some of their fields. Only fields with an index can be used. */
export type Where<N extends TableName> =
  Tables[N] extends Table<infer R, infer IndexedFields, infer ListFields, infer _>
    ? { id?: ReadonlySet<string> } & { [K in IndexedFields]?: WhereValue<R[K & keyof R]> } & {
        [K in ListFields]?: WhereValue<string>;
      }
    : never;

/** Optional fields may also be null, which clears them. */
export type NullableOptionals<R> = { [K in keyof R]: undefined extends R[K] ? R[K] | null : R[K] };
/**
 * The fields of a new record. The id may be omitted. For records in the contract, the timestamps may be omitted too,
 * and the version is set automatically.
 */
export type NewRecord<N extends TableName> = Tables[N]["schema"] extends { isServerOnly: true }
  ? WithOptional<NullableOptionals<RecordOf<N>>, "id">
  : WithOptional<Omit<NullableOptionals<RecordOf<N>>, "version">, "id" | "createdAt" | "updatedAt">;
type WithOptional<R, K extends string> = Omit<R, K> & Partial<Pick<R, K & keyof R>>;
/** Makes it a type error to set unknown fields. A password among them would be stored and sent in plain text. */
export type NoUnknownFields<Given, Known> = { [K in Exclude<FieldOf<Given>, keyof Known>]: never };
/** For a union of types, this includes fields that only one of them has. */
type FieldOf<Given> = Given extends unknown ? keyof Given : never;
/** Makes it a type error to set a field to undefined, which would leave it unchanged. Null clears a field. */
export type NoUndefinedValues<Given> = {
  [K in keyof Given as [Given[K]] extends [undefined] ? K : never]: never;
};
