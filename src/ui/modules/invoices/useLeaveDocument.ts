import { useContext } from "react";
import type { InvoiceDocumentType } from "@/contract/choices/invoices";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";
import { TabIdContext } from "@/ui/navigation/useTabState";

/** Back from a document. The list then shows its kind, unless the user has gone elsewhere meanwhile. */
export function useLeaveDocument(documentType: InvoiceDocumentType) {
  const { goBack, targetTabId } = useBack();
  const ownTabId = useContext(TabIdContext);
  return () => {
    const { activeTabId, setTabState } = useShellStore.getState();
    goBack();
    if (targetTabId === "invoices" && activeTabId === ownTabId) setTabState(targetTabId, "tab", documentType);
  };
}
