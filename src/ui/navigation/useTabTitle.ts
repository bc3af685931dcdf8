import { useContext, useLayoutEffect } from "react";
import { useShellStore } from "./shellStore";
import { TabIdContext } from "./useTabState";

/** Calls the screen's entry what its record is called now, for the breadcrumb and for those who lead back to it. */
export function useTabTitle(title: string): void {
  const tabId = useContext(TabIdContext);
  useLayoutEffect(() => {
    if (tabId) useShellStore.getState().renameTab(tabId, title);
  }, [tabId, title]);
}
