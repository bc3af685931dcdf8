import type { InvoiceDocumentType } from "@/contract/constants/invoices";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";

/** Back from a document. The list then shows its kind, unless the user has gone elsewhere meanwhile. */
export function useLeaveDocument(documentType: InvoiceDocumentType) {
  const { goBack, isTabActive, targetTabId } = useBack();
  return () => {
    const wasHere = isTabActive();
    goBack();
    if (targetTabId === "invoices" && wasHere)
      useShellStore.getState().setTabState(targetTabId, "tab", documentType);
  };
}
