import { leaveFor } from "@/ui/kit/overlays/leaving";
import { useShellStore } from "@/ui/navigation/shellStore";
import { unsavedForms } from "@/ui/navigation/unsavedForms";

/** Back from the screen that is shown. It closes the screen's form with it, so whoever typed in that is asked first. */
export function backFromForm(): void {
  const { activeTabId, goBack } = useShellStore.getState();
  leaveFor(
    () => goBack(activeTabId),
    unsavedForms(activeTabId)
      .map((title) => `"${title}"`)
      .join(),
  );
}
