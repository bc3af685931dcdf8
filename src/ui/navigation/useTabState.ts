import { createContext, useCallback, useContext, useState } from "react";
import { useShellStore } from "./shellStore";

/** The navigation entry whose screen is being drawn; null outside a screen. */
export const TabIdContext = createContext<string | null>(null);

/**
 * State that a screen finds again when the user comes back to it: its sub-tab, filters, search text, page. The
 * value must be writable as JSON and small, since it is stored at every change.
 */
export function useTabState<T>(key: string, initialValue: T): [T, (value: T) => void] {
  const tabId = useContext(TabIdContext);
  const [ownValue, setOwnValue] = useState(initialValue);
  const stored = useShellStore(({ tabState }) => (tabId === null ? undefined : tabState[tabId]?.[key]));
  const setValue = useCallback(
    (value: T) => {
      if (tabId === null) setOwnValue(value);
      else useShellStore.getState().setTabState(tabId, key, value);
    },
    [tabId, key],
  );
  if (tabId === null) return [ownValue, setValue];
  return [stored === undefined ? initialValue : (stored as T), setValue];
}
