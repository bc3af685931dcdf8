import type { ClientRecord } from "@/ui/data/clients";
import { tellFailure, useToastStore } from "@/ui/kit/toastStore";
import { clientToExportRow } from "@/ui/modules/clients/rules/clientSheet";

/** Saves the given clients as a spreadsheet, where the user wants it. */
export async function exportClients(clients: readonly ClientRecord[]): Promise<void> {
  const { push } = useToastStore.getState();
  if (clients.length === 0) {
    push({ title: "Nothing to export", body: "There are no clients yet.", tone: "info" });
    return;
  }
  try {
    const isSaved = await window.api.pickAndWriteSpreadsheet({
      suggestedName: `Clients_${new Date().toISOString().slice(0, 10)}.xlsx`,
      rows: clients.map(clientToExportRow),
    });
    if (isSaved) {
      push({ title: "Export complete", body: `${clients.length} clients exported.`, tone: "success" });
    }
  } catch (error) {
    tellFailure("Export failed", error);
  }
}
