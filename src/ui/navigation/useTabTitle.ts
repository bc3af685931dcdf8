import { useContext, useLayoutEffect } from "react";
import { useShellStore } from "./shellStore";
import { TabIdContext } from "./useTabState";

/** Updates the title of the screen's tab when its record is renamed. Breadcrumbs and Back buttons show this title. */
export function useTabTitle(title: string): void {
  const tabId = useContext(TabIdContext);
  useLayoutEffect(() => {
    if (tabId) useShellStore.getState().renameTab(tabId, title);
  }, [tabId, title]);
}
