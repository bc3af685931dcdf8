import { useMemo, useState } from "react";

const NONE: ReadonlySet<string> = new Set();

/** The ticked ones of a screen's records, whatever a search or another page hides. One that is gone isn't counted. */
export function useSelection(records: readonly { id: string }[] = []) {
  const [ticked, setTicked] = useState(NONE);
  const selection = useMemo(
    () => (ticked.size === 0 ? NONE : new Set(records.map(({ id }) => id).filter((id) => ticked.has(id)))),
    [records, ticked],
  );

  return {
    ids: [...selection],
    clear: () => setTicked(NONE),
    /** Ties a `DataTable` to it. */
    table: { selection, onSelectionChange: setTicked },
  };
}
