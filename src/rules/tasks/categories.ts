/** The category filter while it lets every task through. */
export const ALL_CATEGORIES = "All Categories";

/** The records in the user's order of ids. Those that it doesn't know come last, as they came. */
export function sortByIds<T extends { id: string }>(records: readonly T[], ids: readonly string[]): T[] {
  const place = new Map(ids.map((id, index) => [id, index]));
  const placeOf = ({ id }: T) => place.get(id) ?? ids.length;
  return [...records].sort((a, b) => placeOf(a) - placeOf(b));
}

/** The ids with one of them taken out and put right before another. */
export function moveIdBefore(ids: readonly string[], moved: string, target: string): string[] {
  if (moved === target) return [...ids];
  const rest = ids.filter((id) => id !== moved);
  return rest.toSpliced(rest.indexOf(target), 0, moved);
}
