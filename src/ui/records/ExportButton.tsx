import { Button } from "@/ui/kit/Button";
import { formatNumber } from "@/ui/kit/numbers";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useToday } from "@/ui/kit/useToday";
import { capitalized } from "@/ui/kit/words";
import { useSaving } from "./useSaving";

type Row = Parameters<typeof window.api.pickAndWriteSpreadsheet>[0]["rows"][number];

interface ExportButtonProps<T> {
  /** What the records are, many of them: "clients". */
  noun: string;
  /** None while they load. */
  records: readonly T[] | undefined;
  toRow: (record: T) => Row;
}

/** Saves a list's records as a spreadsheet, where the user wants it. */
export function ExportButton<T>({ noun, records, toRow }: ExportButtonProps<T>) {
  const today = useToday();
  const { save, isSaving } = useSaving(
    async (rows: Row[]) => {
      const suggestedName = `${capitalized(noun)}_${today}.xlsx`;
      return (await window.api.pickAndWriteSpreadsheet({ suggestedName, rows })) ? rows.length : 0;
    },
    {
      // None when the user changed his mind.
      done: (count) =>
        count > 0 && { title: "Export complete", body: `${formatNumber(count)} ${noun} exported.` },
      failed: "Export failed",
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
