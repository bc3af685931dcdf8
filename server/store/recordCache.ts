import { LruCache, MAX_HEAP_BYTES } from "./lruCache";
import { mapInSlices } from "./mapInSlices";
import { deepFreeze } from "./memoize";
import type { TableName } from "./tables";

/** How many records are read before other requests can run. */
const RECORDS_PER_SLICE = 500;

interface CachedTable {
  records: Map<number, object>;
  /** The total length of the records' JSON, in characters. */
  textLength: number;
  /** Set once `preload()` has been called for this table. */
  preloading?: Promise<void>;
}

/**
 * Caches the parsed records of lists by firm, table and row, so that only changed records are read again. All callers
 * share the same objects.
 */
export class RecordCache {
  /**
   * The size of the cached JSON is limited to an eighth of the memory. Parsed records need about three times the memory
   * of their JSON, and values that are computed from them need the same again.
   */
  readonly #tables = new LruCache<string, CachedTable>(MAX_HEAP_BYTES / 8);

  constructor(
    private readonly read: (tableName: TableName, rows: readonly number[]) => { row: number; data: string }[],
  ) {}

  /** Whether preloading another table could push preloaded ones out of the cache. */
  get isHalfFull(): boolean {
    return this.#tables.size > this.#tables.maxSize / 2;
  }

  getRecords(firmId: string, tableName: TableName, rows: readonly number[]): object[] {
    const table = this.#getTable(firmId, tableName);
    const missing = rows.filter((row) => !table.records.has(row));
    for (const { row, data } of missing.length > 0 ? this.read(tableName, missing) : []) {
      table.records.set(row, deepFreeze(JSON.parse(data)));
      table.textLength += data.length;
    }
    this.#tables.set(tableKey(firmId, tableName), table, table.textLength);
    return rows.map((row) => table.records.get(row)!);
  }

  /**
   * Reads a whole table in slices, so that other requests can run in between. Does nothing if the table has been
   * preloaded before.
   */
  preload(firmId: string, tableName: TableName, findRows: () => readonly number[]): Promise<void> {
    const table = this.#getTable(firmId, tableName);
    this.#tables.set(tableKey(firmId, tableName), table, table.textLength);
    // An error is ignored here, because it occurs again when the table is listed.
    table.preloading ??= this.#readInSlices(firmId, tableName, findRows()).catch(() => {});
    return table.preloading;
  }

  async #readInSlices(firmId: string, tableName: TableName, rows: readonly number[]): Promise<void> {
    const parts = Array.from({ length: Math.ceil(rows.length / RECORDS_PER_SLICE) }, (_, part) =>
      rows.slice(part * RECORDS_PER_SLICE, (part + 1) * RECORDS_PER_SLICE),
    );
    await mapInSlices(parts, (part) => this.getRecords(firmId, tableName, part));
  }

  /** Must be called after a row was written, and again if that change was undone. */
  removeRow(firmId: string, tableName: TableName, row: number): void {
    const table = this.#tables.get(tableKey(firmId, tableName));
    // The length of the removed record isn't stored, so the average is subtracted.
    if (table?.records.delete(row)) table.textLength *= 1 - 1 / (table.records.size + 1);
  }

  removeTable(firmId: string, tableName: TableName): void {
    this.#tables.delete(tableKey(firmId, tableName));
  }

  #getTable(firmId: string, tableName: TableName): CachedTable {
    return this.#tables.get(tableKey(firmId, tableName)) ?? { records: new Map(), textLength: 0 };
  }
}

const tableKey = (firmId: string, tableName: TableName) => `${firmId} ${tableName}`;
