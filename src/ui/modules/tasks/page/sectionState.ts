import { createContext, use, useState } from "react";

/** The state of the sections of a task's page, by key. */
export const SectionStateContext = createContext(new Map<string, unknown>());

/** State that is restored when the user returns to a section. It is lost when the task's page closes. */
export function useSectionState<T>(key: string, initialValue: T): [T, (value: T) => void] {
  const savedState = use(SectionStateContext);
  const [value, setValue] = useState<T>(savedState.has(key) ? (savedState.get(key) as T) : initialValue);
  return [
    value,
    (next) => {
      savedState.set(key, next);
      setValue(next);
    },
  ];
}
