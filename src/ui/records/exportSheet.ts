import { formatNumber } from "@/ui/kit/numbers";
import { tellFailure, useToastStore } from "@/ui/kit/toastStore";
import { capitalized } from "@/ui/kit/words";

type Rows = Parameters<typeof window.api.pickAndWriteSpreadsheet>[0]["rows"];

/** Saves records as a spreadsheet, where the user wants it. The noun says what they are: "clients". */
export async function exportSheet(noun: string, rows: Rows): Promise<void> {
  const { push } = useToastStore.getState();
  if (rows.length === 0) {
    push({ title: "Nothing to export", body: `There are no ${noun} yet.`, tone: "info" });
    return;
  }
  const today = new Date().toISOString().slice(0, 10);
  const suggestedName = `${capitalized(noun)}_${today}.xlsx`;
  try {
    if (await window.api.pickAndWriteSpreadsheet({ suggestedName, rows })) {
      push({
        title: "Export complete",
        body: `${formatNumber(rows.length)} ${noun} exported.`,
        tone: "success",
      });
    }
  } catch (error) {
    tellFailure("Export failed", error);
  }
}
