import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { isSameValue } from "@/rules/changes/mergeChanges";
import { grantKey } from "./permissionOverrides";

type Overrides = readonly PermissionOverrideEntry[];
/** Null if the staff member has the permission that their role defines. */
type Override = PermissionOverrideEntry | null;

/** The user's unsaved changes to a staff member's permissions, by `grantKey`. */
export type PermissionDraft = Readonly<Record<string, { original: Override; edited: Override }>>;

const byKey = (overrides: Overrides) => new Map(overrides.map((entry) => [grantKey(entry), entry]));

/** Applies the user's changes to the stored overrides. */
export const applyDraft = (stored: Overrides, draft: PermissionDraft): PermissionOverrideEntry[] => [
  ...stored.filter((entry) => !(grantKey(entry) in draft)),
  ...Object.values(draft).flatMap(({ edited }) => edited ?? []),
];

/** Adds the user's latest changes: the differences between the shown and the edited overrides. */
export function updateDraft(
  draft: PermissionDraft,
  shownOverrides: Overrides,
  editedOverrides: Overrides,
): PermissionDraft {
  const [before, after] = [byKey(shownOverrides), byKey(editedOverrides)];
  const changedKeys = [...new Set([...before.keys(), ...after.keys()])].filter(
    (key) => before.get(key) !== after.get(key),
  );
  const createChange = (key: string) => ({
    original: draft[key] ? draft[key].original : (before.get(key) ?? null),
    edited: after.get(key) ?? null,
  });
  return { ...draft, ...Object.fromEntries(changedKeys.map((key) => [key, createChange(key)])) };
}

/** Whether saving the draft would change nothing, for example because the user has undone all changes. */
export function matchesStored(draft: PermissionDraft, stored: Overrides): boolean {
  const storedByKey = byKey(stored);
  return Object.entries(draft).every(([key, { edited }]) =>
    isSameValue(storedByKey.get(key) ?? null, edited),
  );
}

/**
 * Returns the changes that conflict with another user's. They are based on that user's version, so saving succeeds
 * after they have been added to the draft.
 */
export function findConflicts(draft: PermissionDraft, stored: Overrides): PermissionDraft {
  const storedByKey = byKey(stored);
  return Object.fromEntries(
    Object.entries(draft).flatMap(([key, { original, edited }]) => {
      const storedOverride = storedByKey.get(key) ?? null;
      return isSameValue(storedOverride, original) || isSameValue(storedOverride, edited)
        ? []
        : [[key, { original: storedOverride, edited }]];
    }),
  );
}
