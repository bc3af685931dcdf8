import { useState } from "react";

/**
 * Returns the text of a field for a value. What the user has typed isn't reformatted while it means the same value:
 * "2.50" for 2.5.
 */
export function useTypedText<Value>(
  value: Value,
  format: (value: Value) => string,
  parse: (text: string) => Value,
) {
  const [typed, setTyped] = useState(() => format(value));
  return { text: parse(typed) === value ? typed : format(value), setTyped };
}
