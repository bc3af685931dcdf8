import { createContext, use, useState } from "react";

/** What the sections of one task's page remember. */
export const SectionState = createContext(new Map<string, unknown>());

/** State that a section finds again when one comes back to it from another. It ends with the page. */
export function useSectionState<T>(key: string, initialValue: T): [T, (value: T) => void] {
  const kept = use(SectionState);
  const [value, setValue] = useState<T>(kept.has(key) ? (kept.get(key) as T) : initialValue);
  return [
    value,
    (next) => {
      kept.set(key, next);
      setValue(next);
    },
  ];
}
