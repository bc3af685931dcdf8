import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { isSameValue } from "@/rules/changes/mergeChanges";
import { grantKey } from "./permissionOverrides";

type Overrides = readonly PermissionOverrideEntry[];
/** Null where the role decides. */
type Override = PermissionOverrideEntry | null;

/** What the user has changed, by its `grantKey`: from what, and to what. */
export type PermissionDraft = Readonly<Record<string, { original: Override; edited: Override }>>;

const byKey = (overrides: Overrides) => new Map(overrides.map((entry) => [grantKey(entry), entry]));

/** The stored overrides with the user's changes. What a colleague has changed meanwhile stays, where the user hasn't. */
export const applyDraft = (stored: Overrides, draft: PermissionDraft): PermissionOverrideEntry[] => [
  ...stored.filter((entry) => !(grantKey(entry) in draft)),
  ...Object.values(draft).flatMap(({ edited }) => edited ?? []),
];

/** The draft once the user has made these overrides of those that he saw. */
export function updateDraft(draft: PermissionDraft, seen: Overrides, made: Overrides): PermissionDraft {
  const [before, after] = [byKey(seen), byKey(made)];
  const changed = [...new Set([...before.keys(), ...after.keys()])].filter(
    (key) => before.get(key) !== after.get(key),
  );
  const change = (key: string) => ({
    original: draft[key] ? draft[key].original : (before.get(key) ?? null),
    edited: after.get(key) ?? null,
  });
  return { ...draft, ...Object.fromEntries(changed.map((key) => [key, change(key)])) };
}

/** Whether the draft says nothing else than what is stored, as once every change was set back. */
export function matchesStored(draft: PermissionDraft, stored: Overrides): boolean {
  const now = byKey(stored);
  return Object.entries(draft).every(([key, { edited }]) => isSameValue(now.get(key) ?? null, edited));
}

/** What a colleague has changed as well, to something else, as a draft that knows it. */
export function findConflicts(draft: PermissionDraft, stored: Overrides): PermissionDraft {
  const now = byKey(stored);
  return Object.fromEntries(
    Object.entries(draft).flatMap(([key, { original, edited }]) => {
      const theirs = now.get(key) ?? null;
      return isSameValue(theirs, original) || isSameValue(theirs, edited)
        ? []
        : [[key, { original: theirs, edited }]];
    }),
  );
}
