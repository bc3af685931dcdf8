import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import {
  disputedIn,
  draftAfter,
  isAsStored,
  type PermissionDraft,
  withDraft,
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
  const overrides = withDraft(stored, draft);
  const update = useUpdatePermissionOverrides().mutateAsync;

  /** Where a colleague has changed the same, he is asked first. */
  function changed(now: readonly PermissionOverrideEntry[]): PermissionOverrideEntry[] {
    const disputed = disputedIn(draft, now);
    const [first] = Object.entries(disputed);
    if (!first) return withDraft(now, draft);
    setDraft({ ...draft, ...disputed });
    const [key, { was }] = first;
    throw new Error(`A colleague has changed ${cellInWords(key, was)} meanwhile. Save again to keep yours.`);
  }

  return {
    overrides,
    /** Whether something would be lost without saving. */
    isChanged: !isAsStored(draft, stored),
    /** Whether there is something to save. An earlier try without an answer may have stored what was set back since. */
    isTouched: draft !== UNTOUCHED,
    change: (made: readonly PermissionOverrideEntry[]) => setDraft(draftAfter(draft, overrides, made)),
    drop: () => setDraft(),
    save: (id: string) => update({ id, original: stored, change: changed }),
  };
}
