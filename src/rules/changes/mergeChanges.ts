import { normalizeMobileNumber } from "@/contract/mobileNumber";
import { roundToPaise } from "@/contract/rupees";

interface MergeResult {
  value: unknown;
  /** The places that both users have changed differently. `value` contains the current user's version. */
  conflicts: Conflict[];
}

interface Conflict {
  /** Such as "lineItems.2.price". */
  path: string;
  /** The other user's value. Undefined if they removed the list entry. */
  theirs: unknown;
}

type Values = Readonly<Record<string, unknown>>;

const isBlank = (value: unknown) => value === undefined || value === null || value === "";
const isRecord = (value: unknown): value is Values =>
  typeof value === "object" && value !== null && !Array.isArray(value);
const fieldNames = (...all: Values[]) => [...new Set(all.flatMap(Object.keys))];

/** Compares two values. Missing, null and empty values are the same. */
export function isSameValue(one: unknown, other: unknown): boolean {
  if (one === other || (isBlank(one) && isBlank(other))) return true;
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((entry, index) => isSameValue(entry, other[index]));
  }
  if (!isRecord(one) || !isRecord(other)) return false;
  return fieldNames(one, other).every((name) => isSameValue(one[name], other[name]));
}

/**
 * Merges the current user's changes (`mine`) with those that another user has saved (`theirs`). Both started from
 * `before`.
 */
export function mergeChanges(before: unknown, mine: unknown, theirs: unknown, path = ""): MergeResult {
  const pathTo = (name: string | number) => (path ? `${path}.${name}` : String(name));
  if (isSameValue(mine, before)) return { value: theirs, conflicts: [] };
  if (isSameValue(theirs, before) || isSameValue(mine, theirs)) return { value: mine, conflicts: [] };

  if (isRecord(before) && isRecord(mine) && isRecord(theirs)) {
    const fields = fieldNames(theirs, mine).map(
      (name) => [name, mergeChanges(before[name], mine[name], theirs[name], pathTo(name))] as const,
    );
    return {
      value: Object.fromEntries(fields.map(([name, { value }]) => [name, value])),
      conflicts: fields.flatMap(([, { conflicts }]) => conflicts),
    };
  }
  if (Array.isArray(before) && Array.isArray(mine) && Array.isArray(theirs)) {
    return mergeLists(before, mine, theirs, pathTo);
  }
  return { value: mine, conflicts: [{ path, theirs }] };
}

function mergeLists(
  before: readonly unknown[],
  mine: readonly unknown[],
  theirs: readonly unknown[],
  pathTo: (index: number) => string,
): MergeResult {
  const value: unknown[] = [];
  const conflicts: Conflict[] = [];
  const [myList, theirList] = [matchListEntries(before, mine), matchListEntries(before, theirs)];
  for (const [index, entry] of before.entries()) {
    const [myEntry, theirEntry] = [myList.matches[index], theirList.matches[index]];
    const isRemoved = myEntry === undefined || theirEntry === undefined;
    if (!isRemoved) {
      const merged = mergeChanges(entry, myEntry, theirEntry, pathTo(value.length));
      value.push(merged.value);
      conflicts.push(...merged.conflicts);
    } else if (!isSameValue(myEntry ?? theirEntry ?? entry, entry)) {
      // One user has changed the entry that the other has removed.
      conflicts.push({ path: pathTo(value.length), theirs: theirEntry });
      if (myEntry !== undefined) value.push(myEntry);
    }
  }
  // The entry is already stored if an earlier save succeeded, but its answer got lost.
  const isNew = (entry: unknown) => !theirList.added.some((addedEntry) => hasSameFields(entry, addedEntry));
  return { value: [...value, ...theirList.added, ...myList.added.filter(isNew)], conflicts };
}

/**
 * Whether a sent value has been stored. The server formats mobile numbers, rounds amounts, and can add fields to list
 * entries. Some texts are sent and stored with spaces around them, which forms ignore.
 */
export function isStoredAsSent(sent: unknown, stored: unknown): boolean {
  if (Array.isArray(sent) && Array.isArray(stored)) {
    return sent.length === stored.length && sent.every((entry, index) => hasSameFields(entry, stored[index]));
  }
  if (typeof sent === "string" && typeof stored === "string") {
    return [sent.trim(), normalizeMobileNumber(sent)].includes(stored.trim());
  }
  return isSameValue(sent, stored) || (typeof sent === "number" && roundToPaise(sent) === stored);
}

/** Whether the stored entry has all values of `entry`, except for the property `key`, which only exists in the form. */
const hasSameFields = (entry: unknown, stored: unknown): boolean =>
  isRecord(entry) && isRecord(stored)
    ? Object.keys(entry).every((name) => name === "key" || isSameValue(entry[name], stored[name]))
    : isSameValue(entry, stored);

const getKey = (entry: unknown) => (isRecord(entry) ? (entry.key ?? entry.id) : undefined);

/**
 * Compares a list before and after a user's changes. Returns for each old entry its new version (`matches`), which is
 * undefined if the entry was removed, and the new entries (`added`). Entries are matched by their key or, without a key, by
 * their value or position.
 */
function matchListEntries(before: readonly unknown[], after: readonly unknown[]) {
  const unmatched = new Map(after.entries());
  function take(index: number | undefined): unknown {
    const entry = unmatched.get(index!);
    unmatched.delete(index!);
    return entry;
  }
  const findIndex = (isMatch: (entry: unknown) => boolean) =>
    [...unmatched].find(([, entry]) => isMatch(entry))?.[0];
  const sameEntries = before.map((entry) =>
    take(findIndex((other) => (getKey(entry) ? getKey(entry) === getKey(other) : isSameValue(entry, other)))),
  );
  const matches = before.map((entry, index) => {
    if (sameEntries[index] !== undefined || !isRecord(entry) || getKey(entry)) return sameEntries[index];
    return take(index);
  });
  return { matches, added: [...unmatched.values()] };
}
