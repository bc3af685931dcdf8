import { useEffect, useRef } from "react";
import { create } from "zustand";

/** The open dialogs in which something was typed, each as what closes it. The innermost is the last. */
const holding = new Set<() => void>();

/** Where the user wants to go, while he is asked whether to give up what he typed, and where that stands. */
export const useLeaving = create<{ leave?: () => void; typedIn?: string }>()(() => ({}));

export const isInputHeld = (): boolean => holding.size > 0;

/**
 * Goes elsewhere from where an open dialog can't stop it: by a key, or by a press outside the window. The user is asked
 * first when he would lose something: there, or in what `go` takes away as well.
 */
export function leaveFor(go: () => void, alsoTypedIn = ""): void {
  const leave = () => {
    for (const close of [...holding].reverse()) close();
    go();
  };
  const typedIn = isInputHeld() ? "the open dialog" : alsoTypedIn;
  if (typedIn) useLeaving.setState({ leave, typedIn });
  else leave();
}

/** For a dialog: while it holds input, nothing leads away from it unasked. */
export function useHeldInput(holdsInput: boolean, onClose: () => void): void {
  const close = useRef(onClose);
  useEffect(() => {
    close.current = onClose;
  });
  useEffect(() => {
    if (!holdsInput) return;
    const closeNow = () => close.current();
    holding.add(closeNow);
    return () => {
      holding.delete(closeNow);
      // It was saved, or went with its screen: there is nothing left to ask.
      if (holding.size === 0) useLeaving.setState({ leave: undefined });
    };
  }, [holdsInput]);
}
