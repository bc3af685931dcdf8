import { useContext, useEffect, useState } from "react";
import { leftTexts, openTexts } from "./leftTexts";
import { TabIdContext } from "./useTabState";

/**
 * What the user had typed in this dialog when his session ended, once he has signed in and opened it again. `place` tells
 * it from the other dialogs of its screen, and from itself over another record. `read` says what stands there now.
 */
export function useLeftText<T>(place: string, read: () => T): T | undefined {
  const tabId = useContext(TabIdContext);
  const key = `${tabId} ${place}`;
  const [left] = useState(() => leftTexts.get(key) as T | undefined);
  useEffect(() => {
    leftTexts.delete(key);
    return () => {
      openTexts.delete(key);
    };
  }, [key]);
  useEffect(() => {
    openTexts.set(key, read);
  });
  return left;
}

/** The state of a dialog that holds typed text. It outlives the session, as `useLeftText` says. */
export function useDialogState<T>(place: string, initialValue: T) {
  const left = useLeftText(place, (): T => state[0]);
  const state = useState(left ?? initialValue);
  return state;
}
