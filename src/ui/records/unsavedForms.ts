import { isSameValue } from "@/rules/changes/bothChanges";
import { useShellStore } from "@/ui/navigation/shellStore";
import { DRAFTS } from "@/ui/navigation/useDraft";

const isForm = (kept: unknown): kept is { before: unknown; values: unknown } =>
  typeof kept === "object" && kept !== null && "before" in kept;
const isChangedForm = (kept: unknown) => isForm(kept) && !isSameValue(kept.before, kept.values);

/** Where a screen's forms hold what was never saved, by the titles of the open entries, or of this one alone. */
export function unsavedForms(tabId?: string): string[] {
  const { tabs, tabState } = useShellStore.getState();
  return tabs
    .filter(({ id }) => id === (tabId ?? id) && Object.values(tabState[id] ?? {}).some(isChangedForm))
    .map(({ title }) => title);
}

/** A draft is the text itself, a form, or an object of texts. A switch alone is nothing that was written. */
function isWritten(draft: unknown): boolean {
  if (typeof draft === "string") return draft.trim() !== "";
  if (typeof draft !== "object" || draft === null) return false;
  return isForm(draft) ? isChangedForm(draft) : Object.values(draft).some(isWritten);
}

/** Where something was written on a record's page and never sent, by the kind of record: "task", "chat". */
export function unsentDrafts(): string[] {
  const drafts = Object.entries(useShellStore.getState().tabState[DRAFTS] ?? {});
  const kinds = drafts.filter(([, draft]) => isWritten(draft)).map(([place]) => place.split(" ")[0]);
  return [...new Set(kinds)];
}
