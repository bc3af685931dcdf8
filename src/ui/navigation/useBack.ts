import { useContext } from "react";
import { useShellStore } from "./shellStore";
import { TabIdContext } from "./useTabState";
import { backTargetOf, tabIdFor } from "./views";

/** Back from the screen that calls it: also when its save finishes only after the user has gone elsewhere. */
export function useBack() {
  const ownTabId = useContext(TabIdContext);
  const tabs = useShellStore((state) => state.tabs);
  const tabId = useShellStore((state) => ownTabId ?? state.activeTabId);
  const tab = tabs.find(({ id }) => id === tabId);
  const target = tab && backTargetOf(tabs, tab);

  return {
    /** The title of the place that Back leads to. */
    label: target?.title ?? "Home",
    targetTabId: target && ("tabId" in target ? target.tabId : tabIdFor(target.view)),
    /** Whether the user is still here. Else what opens next would call him away from something else. */
    isHere: () => useShellStore.getState().activeTabId === tabId,
    goBack: () => useShellStore.getState().goBack(tabId),
  };
}
