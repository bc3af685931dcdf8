import { useContext, useEffect, useState } from "react";
import { useShellStore } from "./shellStore";
import { TabIdContext } from "./useTabState";

/**
 * A screen's own state. Under a key the navigation entry keeps a copy, with which the screen begins when the user comes
 * back, unless `begin` makes something else of it. Unlike `useTabState` it takes part in transitions, for what takes
 * long to draw.
 */
export function useKeptState<T>(key: string | undefined, initialValue: T, begin = (kept: T): T => kept) {
  const tabId = useContext(TabIdContext);
  const state = useState<T>(() => {
    const { tabState } = useShellStore.getState();
    const kept = key && tabId !== null ? tabState[tabId]?.[key] : undefined;
    return begin(kept === undefined ? initialValue : (kept as T));
  });
  const [value] = state;
  useEffect(() => {
    if (key && tabId !== null) useShellStore.getState().setTabState(tabId, key, value);
  }, [key, tabId, value]);
  return state;
}
