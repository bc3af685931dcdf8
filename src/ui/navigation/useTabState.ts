import { createContext, useCallback, useContext, useState } from "react";
import { useShellStore } from "./shellStore";

/** The id of the tab whose screen is rendered. Null outside of tabs. */
export const TabIdContext = createContext<string | null>(null);

/**
 * State that is restored when the user returns to the screen, such as its filters, search text and page. The value must
 * be small and convertible to JSON, because every change is stored.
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
