import { useEffect, useRef } from "react";
import { create } from "zustand";

/** Functions that close the open dialogs with unsaved input. The innermost dialog is the last one. */
const unsavedDialogClosers = new Set<() => void>();

/**
 * The open question whether to lose unsaved input. `leave` runs if the user confirms, and `inputLocation` says where
 * the input is, such as "the open dialog".
 */
export const usePendingLeave = create<{ leave?: () => void; inputLocation?: string }>()(() => ({}));

export const hasUnsavedDialogs = (): boolean => unsavedDialogClosers.size > 0;

/**
 * Calls `onLeave`, for actions that an open dialog can't prevent, such as a keyboard shortcut. If an open dialog has
 * unsaved input, the user is asked first. `otherInputLocation` names unsaved input outside of dialogs.
 */
export function confirmLeave(onLeave: () => void, otherInputLocation = ""): void {
  const leave = () => {
    for (const close of [...unsavedDialogClosers].reverse()) close();
    onLeave();
  };
  const inputLocation = hasUnsavedDialogs() ? "the open dialog" : otherInputLocation;
  if (inputLocation) usePendingLeave.setState({ leave, inputLocation });
  else leave();
}

/** Registers a dialog with unsaved input, so that `confirmLeave` asks before closing it. */
export function useLeaveGuard(hasUnsavedInput: boolean, onClose: () => void): void {
  const latestOnClose = useRef(onClose);
  useEffect(() => {
    latestOnClose.current = onClose;
  });
  useEffect(() => {
    if (!hasUnsavedInput) return;
    const closeDialog = () => latestOnClose.current();
    unsavedDialogClosers.add(closeDialog);
    return () => {
      unsavedDialogClosers.delete(closeDialog);
      // The input has been saved, or the dialog was closed with its screen. The question is no longer needed.
      if (unsavedDialogClosers.size === 0) usePendingLeave.setState({ leave: undefined });
    };
  }, [hasUnsavedInput]);
}
