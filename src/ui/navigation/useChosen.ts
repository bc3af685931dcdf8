import { useKeptState } from "./useKeptState";

/**
 * Which day, month or year a screen shows. Only what the user chose is kept: until then, and again once he has gone back
 * to it, the screen goes with `current`, which follows from `useToday`.
 */
export function useChosen<T extends string | number | null>(
  current: T,
  key?: string,
  begin?: (kept: T | undefined) => T | undefined,
) {
  const [chosen, setChosen] = useKeptState<T | undefined>(key, undefined, begin);
  return [
    chosen === undefined ? current : chosen,
    (next: T) => setChosen(next === current ? undefined : next),
  ] as const;
}
