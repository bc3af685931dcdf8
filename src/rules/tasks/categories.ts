/** The value of the category filter that shows all tasks. */
export const ALL_CATEGORIES = "All Categories";

/** Sorts records in the order of `ids`. All other records come last, in their old order. */
export function sortByIds<T extends { id: string }>(records: readonly T[], ids: readonly string[]): T[] {
  const positions = new Map(ids.map((id, index) => [id, index]));
  const positionOf = ({ id }: T) => positions.get(id) ?? ids.length;
  return [...records].sort((a, b) => positionOf(a) - positionOf(b));
}

/** Moves an id in front of another. */
export function moveIdBefore(ids: readonly string[], movedId: string, targetId: string): string[] {
  if (movedId === targetId) return [...ids];
  const otherIds = ids.filter((id) => id !== movedId);
  return otherIds.toSpliced(otherIds.indexOf(targetId), 0, movedId);
}
