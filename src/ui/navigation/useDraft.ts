import { useCallback } from "react";
import { useShellStore } from "./shellStore";

/** No tab has this id, so drafts are not deleted when a tab is closed. */
export const DRAFTS_TAB_ID = "drafts";

/**
 * Text that a user has begun to write on a record's screen, such as a comment. It's stored until it is sent, saved or
 * discarded, even if the screen is closed. An example of a `draftKey`: `task ${id} comment`.
 */
export function useDraft<T>(draftKey: string) {
  const draft = useShellStore(({ tabState }) => tabState[DRAFTS_TAB_ID]?.[draftKey]) as T | undefined;
  const authorId = useShellStore(({ userId }) => userId);
  const setDraft = useCallback(
    (next: T | undefined) => {
      const { userId, setTabState } = useShellStore.getState();
      // Text that couldn't be sent is restored as a draft. By then another user may have signed in.
      if (userId === authorId) setTabState(DRAFTS_TAB_ID, draftKey, next);
    },
    [draftKey, authorId],
  );
  return [draft, setDraft] as const;
}

/** Returns the current draft. After an `await`, the value from `useDraft` may be outdated. */
export const getDraft = <T>(draftKey: string) =>
  useShellStore.getState().tabState[DRAFTS_TAB_ID]?.[draftKey] as T | undefined;
