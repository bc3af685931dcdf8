import { useContext } from "react";
import { backTargetOf, tabIdFor } from "./navigation";
import { useShellStore } from "./shellStore";
import { TabIdContext } from "./useTabState";

/**
 * Back from the screen that calls it. A save may finish after the user has gone elsewhere: `goBack` then closes
 * the screen's own entry and leaves the user where he is.
 */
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
    goBack: () => {
      const { activeTabId, closeTab, goBack } = useShellStore.getState();
      if (ownTabId === null || ownTabId === activeTabId) goBack();
      else closeTab(ownTabId);
    },
  };
}
