import { useContext, useEffect, useState } from "react";
import { dialogTextReaders, unsavedDialogText } from "./unsavedDialogText";
import { TabIdContext } from "./useTabState";

/**
 * Returns the text that the user had typed into this dialog when the session ended, or undefined. `dialogKey` names the
 * dialog and, if it edits a record, the record. `readText` returns the dialog's current text.
 */
export function useUnsavedDialogText<T>(dialogKey: string, readText: () => T): T | undefined {
  const tabId = useContext(TabIdContext);
  const key = `${tabId} ${dialogKey}`;
  const [unsavedText] = useState(() => unsavedDialogText.get(key) as T | undefined);
  useEffect(() => {
    unsavedDialogText.delete(key);
    return () => {
      dialogTextReaders.delete(key);
    };
  }, [key]);
  useEffect(() => {
    dialogTextReaders.set(key, readText);
  });
  return unsavedText;
}

/** The state of a dialog's fields. It's restored when the session has ended and the same user signs in again. */
export function useDialogState<T>(dialogKey: string, initialValue: T) {
  const unsavedText = useUnsavedDialogText(dialogKey, (): T => state[0]);
  const state = useState(unsavedText ?? initialValue);
  return state;
}
