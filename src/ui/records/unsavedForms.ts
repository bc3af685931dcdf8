import { isSameValue } from "@/rules/changes/bothChanges";
import { useShellStore } from "@/ui/navigation/shellStore";
import { DRAFTS } from "@/ui/navigation/useDraft";

const isChanged = ({ before, values }: { before?: unknown; values?: unknown }) =>
  !isSameValue(before, values);

/** Where a screen's form holds what was never saved, by the titles of the open entries, or of this one alone. */
export function unsavedForms(tabId?: string): string[] {
  const { tabs, tabState } = useShellStore.getState();
  return tabs
    .filter(({ id }) => id === (tabId ?? id) && isChanged(tabState[id]?.form ?? {}))
    .map(({ title }) => title);
}

/** A draft is the text itself, a form, or an object of texts. A switch alone is nothing that was written. */
function isWritten(draft: unknown): boolean {
  if (typeof draft === "string") return draft.trim() !== "";
  if (typeof draft !== "object" || draft === null) return false;
  return "before" in draft ? isChanged(draft) : Object.values(draft).some(isWritten);
}

/** Where something was written on a record's page and never sent, by the kind of record: "task", "chat". */
export function unsentDrafts(): string[] {
  const drafts = Object.entries(useShellStore.getState().tabState[DRAFTS] ?? {});
  const kinds = drafts.filter(([, draft]) => isWritten(draft)).map(([place]) => place.split(" ")[0]);
  return [...new Set(kinds)];
}
