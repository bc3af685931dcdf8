import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import {
  applyDraft,
  findConflicts,
  matchesStored,
  type PermissionDraft,
  updateDraft,
} from "@/rules/team/permissionDraft";
import { useUpdatePermissionOverrides } from "@/ui/data/permissionOverrides";
import { describeOverride } from "./PermissionOverridesGrid";

const EMPTY_DRAFT: PermissionDraft = {};

/** The value and the setter of a state that contains the unsaved changes. */
export type PermissionDraftState = readonly [PermissionDraft | undefined, (draft?: PermissionDraft) => void];

/** Edits a staff member's permission overrides. Overrides that other users save in the meantime are kept. */
export function usePermissionDraft(
  storedOverrides: readonly PermissionOverrideEntry[] = [],
  [draft = EMPTY_DRAFT, setDraft]: PermissionDraftState,
) {
  const overrides = applyDraft(storedOverrides, draft);
  const update = useUpdatePermissionOverrides().mutateAsync;

  /**
   * If another user has changed the same permission, the first attempt to save fails with a message. The second one
   * replaces that user's change.
   */
  function applyDraftOrThrow(latestOverrides: readonly PermissionOverrideEntry[]): PermissionOverrideEntry[] {
    const conflicts = findConflicts(draft, latestOverrides);
    const [first] = Object.entries(conflicts);
    if (!first) return applyDraft(latestOverrides, draft);
    setDraft({ ...draft, ...conflicts });
    const [key, { original }] = first;
    throw new Error(
      `A colleague has changed ${describeOverride(key, original)}. Save again to keep your choice.`,
    );
  }

  return {
    overrides,
    /** Whether the draft differs from the stored overrides, so that changes would be lost without saving. */
    isChanged: !matchesStored(draft, storedOverrides),
    /**
     * Whether the draft must be saved, even if the user has undone all changes: an earlier attempt to save may have
     * stored them, although its answer got lost.
     */
    isTouched: draft !== EMPTY_DRAFT,
    setOverrides: (editedOverrides: readonly PermissionOverrideEntry[]) =>
      setDraft(updateDraft(draft, overrides, editedOverrides)),
    discard: () => setDraft(),
    save: (id: string) => update({ id, original: storedOverrides, change: applyDraftOrThrow }),
  };
}
