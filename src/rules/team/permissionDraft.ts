import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { isSameValue } from "@/rules/changes/mergeChanges";
import { grantKey } from "@/rules/team/overrides";

type Overrides = readonly PermissionOverrideEntry[];
/** Null where the role decides. */
type Override = PermissionOverrideEntry | null;

/** What the user has changed, by its `grantKey`: from what, and to what. */
export type PermissionDraft = Readonly<Record<string, { was: Override; is: Override }>>;

const byKey = (overrides: Overrides) => new Map(overrides.map((entry) => [grantKey(entry), entry]));

/** The stored overrides with the user's changes. What a colleague has changed meanwhile stays, where the user hasn't. */
export const withDraft = (stored: Overrides, draft: PermissionDraft): PermissionOverrideEntry[] => [
  ...stored.filter((entry) => !(grantKey(entry) in draft)),
  ...Object.values(draft).flatMap(({ is }) => is ?? []),
];

/** The draft once the user has made these overrides of those that he saw. */
export function draftAfter(draft: PermissionDraft, seen: Overrides, made: Overrides): PermissionDraft {
  const [before, after] = [byKey(seen), byKey(made)];
  const changed = [...new Set([...before.keys(), ...after.keys()])].filter(
    (key) => before.get(key) !== after.get(key),
  );
  const change = (key: string) => ({
    was: draft[key] ? draft[key].was : (before.get(key) ?? null),
    is: after.get(key) ?? null,
  });
  return { ...draft, ...Object.fromEntries(changed.map((key) => [key, change(key)])) };
}

/** Whether the draft says nothing else than what is stored, as once every change was set back. */
export function isAsStored(draft: PermissionDraft, stored: Overrides): boolean {
  const now = byKey(stored);
  return Object.entries(draft).every(([key, { is }]) => isSameValue(now.get(key) ?? null, is));
}

/** What a colleague has changed as well, to something else, as a draft that knows it. */
export function disputedIn(draft: PermissionDraft, stored: Overrides): PermissionDraft {
  const now = byKey(stored);
  return Object.fromEntries(
    Object.entries(draft).flatMap(([key, { was, is }]) => {
      const theirs = now.get(key) ?? null;
      return isSameValue(theirs, was) || isSameValue(theirs, is) ? [] : [[key, { was: theirs, is }]];
    }),
  );
}
