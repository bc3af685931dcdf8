import type { Schema } from "@/contract/fields";
import { type RecordOf, type TableName, tableOf } from "./tables";

/**
 * Prepares a record for storage. Empty fields are removed, or set to null if the schema requires a value. Fields that
 * aren't in the contract are removed too, if the table has `hasOnlyContractFields`.
 */
export function normalizeRecord<N extends TableName>(table: N, record: object): RecordOf<N> {
  const { fields, hasOnlyContractFields } = tableOf(table);
  const entries = Object.entries(record).flatMap(([name, value]) => {
    if (hasOnlyContractFields && !(name in fields)) return [];
    const isBlank = value === null || value === "";
    const storedValue = isBlank && fields[name] ? emptyValueFor(fields[name], value) : value;
    return storedValue === undefined ? [] : [[name, storedValue]];
  });
  return Object.fromEntries(entries) as RecordOf<N>;
}

function emptyValueFor(field: Schema, value: unknown): unknown {
  if (field.safeParse(undefined).success) return undefined;
  return field.safeParse(null).success ? null : value;
}
