import { type TableName, tableOf } from "./tables";

/** What others show for a record. */
export const nameOf = (table: TableName, record: object | undefined): string =>
  tableOf(table)
    .name.map((field) => record?.[field as never])
    .filter(Boolean)
    .join(" ");
/** What refusals call a record. */
export const nounOf = (name: TableName): string => tableOf(name).noun ?? "record";

/** How the log speaks of a change, and joins what the record lies under. */
const DID = {
  created: { did: "added", joint: "to" },
  updated: { did: "changed", joint: "of" },
  deleted: { did: "deleted", joint: "of" },
};
export type Happening = keyof typeof DID;

/** "added the contact Meera Pillai to Asha Traders", "deleted the note of Asha Traders". */
export function sentenceOf(
  happened: Happening,
  table: TableName,
  record: object,
  above: readonly string[],
): string {
  const { did, joint } = DID[happened];
  const place = above.length > 0 && `${joint} ${above.join(" and ")}`;
  return [did, "the", nounOf(table), nameOf(table, record), place].filter(Boolean).join(" ");
}

/** Why somebody may not change what gathers records of which he may change some only, nor what lies under it. */
export function partlySeen(table: TableName): string | undefined {
  const whole = [table, ...Object.values(tableOf(table).of)].find((name) => tableOf(name).gathers);
  if (!whole) return undefined;
  const [below, field] = tableOf(whole).gathers!;
  const parts = `${nounOf(tableOf(below as TableName).of[field])}s`;
  return `Some ${parts} of this ${nounOf(whole)} aren't among those that you may change. Ask a colleague who may change them all.`;
}
