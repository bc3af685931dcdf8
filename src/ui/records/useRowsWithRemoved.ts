import { useState } from "react";

interface ShownRows<Row> {
  listKey: string;
  /** The rows as they were last loaded. */
  rows: readonly Row[];
  rowsWithRemoved: readonly Row[];
}

/**
 * For a list with a form in each row. Rows that are deleted while the user fills in the forms stay in their
 * places, because the user may have typed something there. With another `listKey`, the list starts anew.
 */
export function useRowsWithRemoved<Row extends { id: string }>(
  listKey: string,
  { data, isFetching }: { data: readonly Row[] | undefined; isFetching: boolean },
): { rows: readonly Row[]; isRemoved: (row: Row) => boolean } {
  const [shownRows, setShownRows] = useState<ShownRows<Row>>();
  const previous = shownRows?.listKey === listKey ? shownRows : undefined;
  // Only uses freshly loaded rows. Cached ones may be outdated, and the user hasn't seen them yet.
  if (data && !isFetching && data !== previous?.rows) {
    const loadedById = new Map(data.map((row) => [row.id, row]));
    const previousRows = previous?.rowsWithRemoved ?? [];
    const previousIds = new Set(previousRows.map(({ id }) => id));
    const rowsWithRemoved = [
      ...previousRows.map((row) => loadedById.get(row.id) ?? row),
      ...data.filter(({ id }) => !previousIds.has(id)),
    ];
    setShownRows({ listKey, rows: data, rowsWithRemoved });
  }
  const currentIds = new Set((previous?.rows ?? data)?.map(({ id }) => id));
  return { rows: previous?.rowsWithRemoved ?? data ?? [], isRemoved: ({ id }) => !currentIds.has(id) };
}
