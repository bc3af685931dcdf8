import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { grantKey } from "@/rules/team/overrides";

type Overrides = readonly PermissionOverrideEntry[];

/** What the user has changed, by its `grantKey`. There is nothing where the role decides again. */
export type PermissionDraft = ReadonlyMap<string, PermissionOverrideEntry | undefined>;

const byKey = (overrides: Overrides) => new Map(overrides.map((entry) => [grantKey(entry), entry]));

/** The stored overrides with the user's changes. What a colleague has changed meanwhile stays, where the user hasn't. */
export const withDraft = (stored: Overrides, draft: PermissionDraft): PermissionOverrideEntry[] => [
  ...stored.filter((entry) => !draft.has(grantKey(entry))),
  ...[...draft.values()].filter((entry) => entry !== undefined),
];

/** The draft once the user has made these overrides of those that he saw. */
export function draftAfter(draft: PermissionDraft, seen: Overrides, made: Overrides): PermissionDraft {
  const [before, after] = [byKey(seen), byKey(made)];
  const changed = [...new Set([...before.keys(), ...after.keys()])].filter(
    (key) => before.get(key) !== after.get(key),
  );
  return new Map([...draft, ...changed.map((key) => [key, after.get(key)] as const)]);
}
