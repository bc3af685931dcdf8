import { useRestoredState } from "./useRestoredState";

/**
 * State such as the month that a screen shows. It follows `defaultValue`, which may change at midnight, until the user
 * selects another value. Selecting the default value resumes this.
 */
export function useStateWithDefault<T extends string | number | null>(
  defaultValue: T,
  key?: string,
  adjustInitialValue?: (savedValue: T | undefined) => T | undefined,
) {
  const [selectedValue, setSelectedValue] = useRestoredState<T | undefined>(
    key,
    undefined,
    adjustInitialValue,
  );
  return [
    selectedValue === undefined ? defaultValue : selectedValue,
    (next: T) => setSelectedValue(next === defaultValue ? undefined : next),
  ] as const;
}
