import type { TableName } from "./tables";

/**
 * Everything that an answer depends on. A cached answer is valid for all callers with the same `facets`, until one of
 * the tables changes.
 */
export class ReadDependencies {
  /** The tables that were read, with their versions at that time. */
  readonly tableVersions = new Map<TableName, number>();
  /** Tables whose data the answer shows. Others were only read to check the caller's rights, for example. */
  readonly shownTables = new Set<TableName>();
  /**
   * The facts about the caller that the answer depends on: their id ("caller"), whose records their right covers
   * ("scope"), or which records of a table they may see (the table's name).
   */
  readonly facets = new Set<"caller" | "scope" | TableName>();
  /** Set if the answer contains data whose changes the server can't detect, such as files. */
  isUncacheable = false;

  /** Adds the dependencies of a part of the answer. */
  include({ tableVersions, shownTables }: ReadDependencies): void {
    for (const [table, version] of tableVersions)
      if (!this.tableVersions.has(table)) this.tableVersions.set(table, version);
    for (const table of shownTables) this.shownTables.add(table);
  }
}
