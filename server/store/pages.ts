import { orderOf } from "./database";
import { Refusal } from "./refusal";
import type { Value } from "./store";
import { type RecordOf, type TableName, tableOf } from "./tables";

export interface PageQuery {
  limit: number;
  cursor?: string | null;
  /** Only records that hold each of these words in a field that their table is searched by. */
  q?: string;
}
export interface Page<R> {
  items: R[];
  cursor: string | null;
  hasMore: boolean;
}

/** The cursor of the page that follows this record. */
export function cursorAfter<N extends TableName>(table: N, record: RecordOf<N>): string {
  const { field } = orderOf(tableOf(table));
  return writeCursor([record[field as keyof RecordOf<N>] as Value, record.id]);
}

const writeCursor = (place: Value[]) => Buffer.from(JSON.stringify(place)).toString("base64url");
const isValue = (value: unknown) => value === null || ["string", "number"].includes(typeof value);
export function readCursor(cursor: string): Value[] {
  try {
    const place = JSON.parse(Buffer.from(cursor, "base64url").toString());
    if (Array.isArray(place) && place.length === 2 && place.every(isValue)) return place;
  } catch {
    // Falls through to the refusal.
  }
  throw new Refusal("validation_failed", "This list can't be continued. Load it again from the start.");
}
