import { useShellStore } from "@/ui/navigation/shellStore";
import { DRAFTS_TAB_ID } from "@/ui/navigation/useDraft";
import { haveSameContent } from "./fieldsFor";

const isForm = (state: unknown): state is { before: unknown; values: unknown } =>
  typeof state === "object" && state !== null && "before" in state;
const isChangedForm = (state: unknown) => isForm(state) && !haveSameContent(state.before, state.values);

/** Returns the titles of the open pages with unsaved forms. With `tabId`, only that page is checked. */
export function listUnsavedFormTitles(tabId?: string): string[] {
  const { tabs, tabState } = useShellStore.getState();
  return tabs
    .filter(({ id }) => id === (tabId ?? id) && Object.values(tabState[id] ?? {}).some(isChangedForm))
    .map(({ title }) => title);
}

/** A draft is a text, a form, or an object with texts. Other values, such as a switch, don't count as text. */
function hasText(draft: unknown): boolean {
  if (typeof draft === "string") return draft.trim() !== "";
  if (typeof draft !== "object" || draft === null) return false;
  return isForm(draft) ? isChangedForm(draft) : Object.values(draft).some(hasText);
}

/** Returns the kinds of records for which the user has written text without sending it, such as "task" or "chat". */
export function listRecordKindsWithDrafts(): string[] {
  const drafts = Object.entries(useShellStore.getState().tabState[DRAFTS_TAB_ID] ?? {});
  const kinds = drafts.filter(([, draft]) => hasText(draft)).map(([draftKey]) => draftKey.split(" ")[0]);
  return [...new Set(kinds)];
}
