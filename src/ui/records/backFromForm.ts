import { leaveFor } from "@/ui/kit/overlays/leaving";
import { useShellStore } from "@/ui/navigation/shellStore";
import { unsavedForms } from "./unsavedForms";

/**
 * Back from the screen that is shown, or from an editor within it. It closes the screen's form with it, so whoever typed
 * in that is asked first.
 */
export function backFromForm(closeEditor?: () => void): void {
  const { activeTabId, goBack } = useShellStore.getState();
  leaveFor(
    closeEditor ?? (() => goBack(activeTabId)),
    unsavedForms(activeTabId)
      .map((title) => `"${title}"`)
      .join(),
  );
}
