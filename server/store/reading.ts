import type { TableName } from "./tables";

/** What an answer was made from: as long as that stays as it is, the answer holds for all who read alike. */
export class Reading {
  /** The tables read, each with the version it had before. */
  readonly tables = new Map<TableName, number>();
  /** Those of which it shows something, apart from what was only looked up: whose rights reach how far. */
  readonly shown = new Set<TableName>();
  /**
   * What the answer depends on of whoever asked: "caller" makes it his alone, "scope" is whose records the asked right
   * covers, and a table's name is his sight of that table.
   */
  readonly facets = new Set<"caller" | "scope" | TableName>();
  /** Something was read that tells nobody when it changes. */
  isPassing = false;

  /** Adds what a part of the answer was made from. */
  include({ tables, shown }: Reading): void {
    for (const [table, version] of tables) if (!this.tables.has(table)) this.tables.set(table, version);
    for (const table of shown) this.shown.add(table);
  }
}
