import { useMemo, useState } from "react";

const NONE: ReadonlySet<string> = new Set();

/**
 * The selected records of a list, including those on other pages or hidden by a search. Deleted records are left
 * out.
 */
export function useSelection(records: readonly { id: string }[] = []) {
  const [ticked, setTicked] = useState(NONE);
  const selection = useMemo(
    () => (ticked.size === 0 ? NONE : new Set(records.map(({ id }) => id).filter((id) => ticked.has(id)))),
    [records, ticked],
  );

  return {
    ids: [...selection],
    clear: () => setTicked(NONE),
    /** The props of the list's `DataTable`. */
    tableProps: { selection, onSelectionChange: setTicked },
  };
}
