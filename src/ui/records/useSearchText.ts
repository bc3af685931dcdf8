import { startTransition, useOptimistic } from "react";

/**
 * The props of a search field. It shows typed text immediately, even while the table still renders earlier
 * results.
 */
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
