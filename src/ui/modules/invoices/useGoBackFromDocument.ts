import type { InvoiceDocumentType } from "@/contract/constants/invoices";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";

/**
 * Returns a function that goes back from a document. If this opens the invoices module, the tab for the document's type is
 * selected there. That doesn't happen if the user has already switched to another tab of the app.
 */
export function useGoBackFromDocument(documentType: InvoiceDocumentType) {
  const { goBack, isTabActive, targetTabId } = useBack();
  return () => {
    const wasTabActive = isTabActive();
    goBack();
    if (targetTabId === "invoices" && wasTabActive)
      useShellStore.getState().setTabState(targetTabId, "tab", documentType);
  };
}
