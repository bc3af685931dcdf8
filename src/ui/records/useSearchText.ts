import { startTransition, useOptimistic } from "react";

/** For a search's field: it shows what is typed at once, also while the rows to an earlier key are drawn. */
export function useSearchText(value: string, onChange: (text: string) => void) {
  const [typed, show] = useOptimistic(value);
  return {
    value: typed,
    onChange: (text: string) =>
      startTransition(() => {
        show(text);
        onChange(text);
      }),
  };
}
