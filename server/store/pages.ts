import { getSortOrder } from "./database";
import { Refusal } from "./refusal";
import type { SqlValue } from "./store";
import { type RecordOf, type TableName, tableOf } from "./tables";

export interface PageQuery {
  limit: number;
  cursor?: string | null;
  /** The user's search text. Records match if their `search` fields contain each of its words. */
  q?: string;
}
export interface Page<R> {
  items: R[];
  cursor: string | null;
  hasMore: boolean;
}

/** The cursor for the page that starts after this record. */
export function cursorAfter<N extends TableName>(table: N, record: RecordOf<N>): string {
  const { field } = getSortOrder(tableOf(table));
  return encodeCursor([record[field as keyof RecordOf<N>] as SqlValue, record.id]);
}

const encodeCursor = (position: SqlValue[]) => Buffer.from(JSON.stringify(position)).toString("base64url");
const isSqlValue = (value: unknown) => value === null || ["string", "number"].includes(typeof value);
export function decodeCursor(cursor: string): SqlValue[] {
  try {
    const position = JSON.parse(Buffer.from(cursor, "base64url").toString());
    if (Array.isArray(position) && position.length === 2 && position.every(isSqlValue)) return position;
  } catch {
    // A cursor that can't be parsed is refused below, like other invalid ones.
  }
  throw new Refusal("validation_failed", "The rest of this list can't be loaded. Refresh the list.");
}
