import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import {
  applyDraft,
  findConflicts,
  matchesStored,
  type PermissionDraft,
  updateDraft,
} from "@/rules/team/permissionDraft";
import { useUpdatePermissionOverrides } from "@/ui/data/permissionOverrides";
import { cellInWords } from "./PermissionOverridesGrid";

const UNTOUCHED: PermissionDraft = {};

export type HeldDraft = readonly [PermissionDraft | undefined, (draft?: PermissionDraft) => void];

/** What the user has changed of a member's overrides, on top of those that are stored by now. */
export function usePermissionDraft(
  stored: readonly PermissionOverrideEntry[] = [],
  [draft = UNTOUCHED, setDraft]: HeldDraft,
) {
  const overrides = applyDraft(stored, draft);
  const update = useUpdatePermissionOverrides().mutateAsync;

  /** Where a colleague has changed the same, he is asked first. */
  function changed(now: readonly PermissionOverrideEntry[]): PermissionOverrideEntry[] {
    const conflicts = findConflicts(draft, now);
    const [first] = Object.entries(conflicts);
    if (!first) return applyDraft(now, draft);
    setDraft({ ...draft, ...conflicts });
    const [key, { original }] = first;
    throw new Error(
      `A colleague has changed ${cellInWords(key, original)} meanwhile. Save again to keep yours.`,
    );
  }

  return {
    overrides,
    /** Whether something would be lost without saving. */
    isChanged: !matchesStored(draft, stored),
    /** Whether there is something to save. An earlier try without an answer may have stored what was set back since. */
    isTouched: draft !== UNTOUCHED,
    change: (made: readonly PermissionOverrideEntry[]) => setDraft(updateDraft(draft, overrides, made)),
    drop: () => setDraft(),
    save: (id: string) => update({ id, original: stored, change: changed }),
  };
}
