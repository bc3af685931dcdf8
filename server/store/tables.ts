import { agentTables, firingTables } from "./tables/agents";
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
  ...firingTables,
  ...syncTables,
  ...answeredRequestTables,
  ...dailyAmountTables,
};
type Tables = typeof all;
export type TableName = keyof Tables;

/** All that the server keeps. What a table names as another must be one. */
export const tables = all satisfies { [N in TableName]: Rules };
export const tableNames = Object.keys(tables) as TableName[];

/** A table, whatever its records hold. */
type Rules = Table<unknown, string, string, TableName>;
export const tableOf = (name: TableName): Rules => tables[name];
/** Whether who sees a table's records follows from a rule of its own. */
export const isSighted = (name: TableName): boolean =>
  tableOf(name).sight !== undefined || tableOf(name).gathers !== undefined;
export const sightedTables = tableNames.filter(isSighted);
/** Those of which somebody may see a part only: by such a rule, or since they lie under what has one. */
export const partlySeenTables = tableNames.filter(function isPartlySeen(name): boolean {
  return isSighted(name) || Object.values(tableOf(name).of).some(isPartlySeen);
});

export type RecordOf<N extends TableName> = Tables[N]["shape"]["_output"];
/** One value, any of a set, or any from a first to a last. */
type Sought<V> = V | ReadonlySet<V> | readonly [first: V & string, last: V & string];
/** The fields that records may be looked up by. A search without an index doesn't compile. */
export type Where<N extends TableName> =
  Tables[N] extends Table<infer R, infer Find, infer Lists, infer _>
    ? { id?: ReadonlySet<string> } & { [K in Find]?: Sought<R[K & keyof R]> } & {
        [K in Lists]?: Sought<string>;
      }
    : never;

/** A record's fields as they come in: what it may do without can also be sent empty. */
export type Loose<R> = { [K in keyof R]: undefined extends R[K] ? R[K] | null : R[K] };
/** What adding a record takes. Its id and, for a record that the contract knows, its times and version come by themselves. */
export type New<N extends TableName> = Tables[N]["shape"] extends { isOwn: true }
  ? WithOptional<Loose<RecordOf<N>>, "id">
  : WithOptional<Omit<Loose<RecordOf<N>>, "version">, "id" | "createdAt" | "updatedAt">;
type WithOptional<R, K extends string> = Omit<R, K> & Partial<Pick<R, K & keyof R>>;
/** Refuses fields that a record hasn't: a password among them would be kept, and answered in clear. */
export type NoOthers<Given, Known> = { [K in Exclude<FieldOf<Given>, keyof Known>]: never };
/** Also what only one of several types has. */
type FieldOf<Given> = Given extends unknown ? keyof Given : never;
/** Refuses what is set to undefined: that leaves a field as it is, while null empties it. */
export type NoneUndefined<Given> = {
  [K in keyof Given as [Given[K]] extends [undefined] ? K : never]: never;
};
