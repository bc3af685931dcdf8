import { type TableName, tableOf } from "./tables";

/** The name of a record in lists and messages, such as "Silk House". Empty if its table has no `name` fields. */
export const recordName = (table: TableName, record: object | undefined): string =>
  tableOf(table)
    .name.map((field) => record?.[field as never])
    .filter(Boolean)
    .join(" ");
/** The word for a record in messages, such as "client group". */
export const recordNoun = (name: TableName): string => tableOf(name).noun ?? "record";

/** The verb of a log entry, and the preposition before the name of the record's parent. */
const LOG_VERBS = {
  created: { verb: "added", preposition: "to" },
  updated: { verb: "changed", preposition: "of" },
  deleted: { verb: "deleted", preposition: "of" },
};
export type RecordEvent = keyof typeof LOG_VERBS;

/** Returns "added the contact Meera Pillai to Asha Traders" or "deleted the note of Asha Traders". */
export function logSentence(
  event: RecordEvent,
  table: TableName,
  record: object,
  parentNames: readonly string[],
): string {
  const { verb, preposition } = LOG_VERBS[event];
  const parentPhrase = parentNames.length > 0 && `${preposition} ${parentNames.join(" and ")}`;
  return [verb, "the", recordNoun(table), recordName(table, record), parentPhrase].filter(Boolean).join(" ");
}

/**
 * Explains why a user can't edit a client group and its child records: they may edit only some of its clients.
 * Undefined for records that don't belong to a group.
 */
export function partialAccessMessage(table: TableName): string | undefined {
  const groupTable = [table, ...Object.values(tableOf(table).parents)].find(
    (name) => tableOf(name).groupLinks,
  );
  if (!groupTable) return undefined;
  const [membershipTable, clientIdField] = tableOf(groupTable).groupLinks!;
  const groupedRecords = `${recordNoun(tableOf(membershipTable as TableName).parents[clientIdField])}s`;
  return `Only users who can change all ${groupedRecords} of this ${recordNoun(groupTable)} can change the group.`;
}
