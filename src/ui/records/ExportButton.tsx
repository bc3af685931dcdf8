import { Button } from "@/ui/kit/Button";
import { formatNumber } from "@/ui/kit/numbers";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { capitalize } from "@/ui/kit/text";
import { useToday } from "@/ui/kit/useToday";
import { useSaving } from "./useSaving";

type Row = Parameters<typeof window.api.pickAndWriteSpreadsheet>[0]["rows"][number];

interface ExportButtonProps<T> {
  /** What the records are, in the plural: "clients". */
  noun: string;
  /** Undefined while the records load. */
  records: readonly T[] | undefined;
  toRow: (record: T) => Row;
}

/** Saves the records as a spreadsheet, in a place that the user chooses. */
export function ExportButton<T>({ noun, records, toRow }: ExportButtonProps<T>) {
  const today = useToday();
  const { save, isSaving } = useSaving(
    async (rows: Row[]) => {
      const suggestedName = `${capitalize(noun)}_${today}.xlsx`;
      return (await window.api.pickAndWriteSpreadsheet({ suggestedName, rows })) ? rows.length : 0;
    },
    {
      // The count is 0 if the user has cancelled.
      successMessage: (count) =>
        count > 0 && { title: "Export complete", body: `${formatNumber(count)} ${noun} exported.` },
      errorTitle: "Export failed",
    },
  );

  function write(exported: readonly T[]) {
    if (exported.length > 0) return save(exported.map(toRow));
    useToastStore
      .getState()
      .push({ title: "Nothing to export", body: `There are no ${noun} yet.`, tone: "info" });
  }

  return (
    <Button disabled={!records || isSaving} onClick={() => records && write(records)}>
      {isSaving ? "Exporting…" : "Export"}
    </Button>
  );
}
