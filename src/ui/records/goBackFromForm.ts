import { confirmLeave } from "@/ui/kit/overlays/confirmLeave";
import { useShellStore } from "@/ui/navigation/shellStore";
import { listUnsavedFormTitles } from "./unsavedForms";

/**
 * Goes back from the current page, or closes an editor on it. If the page's form has unsaved text, the user is
 * asked first.
 */
export function goBackFromForm(closeEditor?: () => void): void {
  const { activeTabId, goBack } = useShellStore.getState();
  confirmLeave(
    closeEditor ?? (() => goBack(activeTabId)),
    listUnsavedFormTitles(activeTabId)
      .map((title) => `"${title}"`)
      .join(),
  );
}
