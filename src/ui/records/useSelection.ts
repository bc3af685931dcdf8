import { useMemo, useState } from "react";
import type { RowSelection } from "@/ui/kit/DataTable";

const idOf = ({ id }: { id: string }) => id;

/** The selected ones of a screen's records, whatever a search or another page hides. One that is gone isn't counted. */
export function useSelection(records: readonly { id: string }[]) {
  const [selected, setSelected] = useState<RowSelection>({});
  const ids = useMemo(() => records.map(idOf).filter((id) => selected[id]), [records, selected]);

  return {
    ids,
    clear: () => setSelected({}),
    /** Ties a table to it. */
    table: {
      getRowId: idOf,
      enableSelection: true,
      selection: Object.fromEntries(ids.map((id) => [id, true as const])),
      onSelectionChange: setSelected,
    },
  };
}
