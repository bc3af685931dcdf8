import { useContext, useEffect, useState } from "react";
import { useShellStore } from "./shellStore";
import { TabIdContext } from "./useTabState";

/**
 * Like `useState`, but restores the last value when the user returns to the screen. Without a `key` nothing is stored.
 * `adjustInitialValue` can change the initial or restored value. Unlike `useTabState`, this hook works with React
 * transitions, for screens that take long to render.
 */
export function useRestoredState<T>(
  key: string | undefined,
  initialValue: T,
  adjustInitialValue = (value: T): T => value,
) {
  const tabId = useContext(TabIdContext);
  const state = useState<T>(() => {
    const { tabState } = useShellStore.getState();
    const savedValue = key && tabId !== null ? tabState[tabId]?.[key] : undefined;
    return adjustInitialValue(savedValue === undefined ? initialValue : (savedValue as T));
  });
  const [value] = state;
  useEffect(() => {
    if (key && tabId !== null) useShellStore.getState().setTabState(tabId, key, value);
  }, [key, tabId, value]);
  return state;
}
