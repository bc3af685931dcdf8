import { useCallback } from "react";
import { useShellStore } from "./shellStore";

/** No navigation entry has this id, so none takes the drafts along when it is closed. */
export const DRAFTS = "drafts";

/**
 * What somebody has begun to write on a record's page. It lasts until it is sent, saved or given up, also when he closes
 * the page meanwhile. `place` names the record and what is written there: `task ${id} comment`.
 */
export function useDraft<T>(place: string) {
  const draft = useShellStore(({ tabState }) => tabState[DRAFTS]?.[place]) as T | undefined;
  const writer = useShellStore(({ userId }) => userId);
  const setDraft = useCallback(
    (next: T | undefined) => {
      const { userId, setTabState } = useShellStore.getState();
      // What couldn't be sent may come back when somebody else has signed in.
      if (userId === writer) setTabState(DRAFTS, place, next);
    },
    [place, writer],
  );
  return [draft, setDraft] as const;
}

/** What is written there now, for whoever has waited since. */
export const currentDraft = <T>(place: string) =>
  useShellStore.getState().tabState[DRAFTS]?.[place] as T | undefined;
