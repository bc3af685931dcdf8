import { normalizeMobileNumber } from "@/contract/mobileNumber";
import { roundToPaise } from "@/contract/rupees";

/** What two people have made of one value at the same time, as far as it goes together. */
interface Together {
  value: unknown;
  /** What both have changed, each to something else: there one's own value stands. */
  conflicts: Disputed[];
}

interface Disputed {
  /** Where it stands: "lineItems.2.price". */
  path: string;
  /** What the colleague has made of it. Nothing where he has removed it. */
  theirs: unknown;
}

type Values = Readonly<Record<string, unknown>>;

const isBlank = (value: unknown) => value === undefined || value === null || value === "";
const isRecord = (value: unknown): value is Values =>
  typeof value === "object" && value !== null && !Array.isArray(value);
const namesIn = (...all: Values[]) => [...new Set(all.flatMap(Object.keys))];

/** Whether a field holds the same. Whether what is empty was ever there doesn't matter. */
export function isSameValue(one: unknown, other: unknown): boolean {
  if (one === other || (isBlank(one) && isBlank(other))) return true;
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((entry, place) => isSameValue(entry, other[place]));
  }
  if (!isRecord(one) || !isRecord(other)) return false;
  return namesIn(one, other).every((name) => isSameValue(one[name], other[name]));
}

/** Brings one's own changes of `before` together with those that a colleague has saved meanwhile. */
export function mergeChanges(before: unknown, mine: unknown, theirs: unknown, path = ""): Together {
  const at = (name: string | number) => (path ? `${path}.${name}` : String(name));
  if (isSameValue(mine, before)) return { value: theirs, conflicts: [] };
  if (isSameValue(theirs, before) || isSameValue(mine, theirs)) return { value: mine, conflicts: [] };

  if (isRecord(before) && isRecord(mine) && isRecord(theirs)) {
    const parts = namesIn(theirs, mine).map(
      (name) => [name, mergeChanges(before[name], mine[name], theirs[name], at(name))] as const,
    );
    return {
      value: Object.fromEntries(parts.map(([name, { value }]) => [name, value])),
      conflicts: parts.flatMap(([, { conflicts }]) => conflicts),
    };
  }
  if (Array.isArray(before) && Array.isArray(mine) && Array.isArray(theirs)) {
    return bothLists(before, mine, theirs, at);
  }
  return { value: mine, conflicts: [{ path, theirs }] };
}

function bothLists(
  before: readonly unknown[],
  mine: readonly unknown[],
  theirs: readonly unknown[],
  at: (place: number) => string,
): Together {
  const value: unknown[] = [];
  const conflicts: Disputed[] = [];
  const [own, other] = [successors(before, mine), successors(before, theirs)];
  for (const [place, entry] of before.entries()) {
    const [here, there] = [own.of[place], other.of[place]];
    const isRemoved = here === undefined || there === undefined;
    if (!isRemoved) {
      const together = mergeChanges(entry, here, there, at(value.length));
      value.push(together.value);
      conflicts.push(...together.conflicts);
    } else if (!isSameValue(here ?? there ?? entry, entry)) {
      // One has changed what the other has removed.
      conflicts.push({ path: at(value.length), theirs: there });
      if (here !== undefined) value.push(here);
    }
  }
  // It is there already when the answer to an earlier try got lost.
  const isNew = (entry: unknown) => !other.added.some((known) => isSameEntry(entry, known));
  return { value: [...value, ...other.added, ...own.added.filter(isNew)], conflicts };
}

/** Whether what was sent is what is stored: there mobile numbers and amounts have one form, and lines may say more. */
export function isStoredAsSent(sent: unknown, stored: unknown): boolean {
  if (Array.isArray(sent) && Array.isArray(stored)) {
    return sent.length === stored.length && sent.every((entry, place) => isSameEntry(entry, stored[place]));
  }
  const settled =
    typeof sent === "number" ? roundToPaise(sent) : typeof sent === "string" && normalizeMobileNumber(sent);
  return [sent, settled || sent].some((each) => isSameValue(each, stored));
}

/** Whether a colleague's entry, or one's own as the server has stored it, says all that this one says. */
const isSameEntry = (entry: unknown, stored: unknown): boolean =>
  isRecord(entry) && isRecord(stored)
    ? Object.keys(entry).every((name) => name === "key" || isSameValue(entry[name], stored[name]))
    : isSameValue(entry, stored);

const keyOf = (entry: unknown) => (isRecord(entry) ? (entry.key ?? entry.id) : undefined);

/** What has become of each entry of a list, and what was added to it. Lines that name themselves by no key are told by their place. */
function successors(before: readonly unknown[], after: readonly unknown[]) {
  const left = new Map(after.entries());
  function take(place: number | undefined): unknown {
    const entry = left.get(place!);
    left.delete(place!);
    return entry;
  }
  const findPlace = (matches: (entry: unknown) => boolean) =>
    [...left].find(([, entry]) => matches(entry))?.[0];
  const same = before.map((entry) =>
    take(findPlace((other) => (keyOf(entry) ? keyOf(entry) === keyOf(other) : isSameValue(entry, other)))),
  );
  const of = before.map((entry, place) => {
    if (same[place] !== undefined || !isRecord(entry) || keyOf(entry)) return same[place];
    return take(place);
  });
  return { of, added: [...left.values()] };
}
