import { useContext } from "react";
import { useShellStore } from "./shellStore";
import { TabIdContext } from "./useTabState";
import { backTargetOf, tabIdFor } from "./views";

/** Back navigation for the screen that calls this hook, even if another tab is active by the time a save finishes. */
export function useBack() {
  const ownTabId = useContext(TabIdContext);
  const tabs = useShellStore((state) => state.tabs);
  const tabId = useShellStore((state) => ownTabId ?? state.activeTabId);
  const tab = tabs.find(({ id }) => id === tabId);
  const target = tab && backTargetOf(tabs, tab);

  return {
    /** The title of the tab or module that Back leads to. */
    label: target?.title ?? "Home",
    targetTabId: target && ("tabId" in target ? target.tabId : tabIdFor(target.view)),
    /** Check this after a save, before opening another screen: the user may have switched to another tab. */
    isTabActive: () => useShellStore.getState().activeTabId === tabId,
    goBack: () => useShellStore.getState().goBack(tabId),
  };
}
