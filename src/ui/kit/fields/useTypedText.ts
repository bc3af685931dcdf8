import { useState } from "react";

/** The text of a field for a value. What the user typed stays as it is while it means the value: "2.50" for 2.5. */
export function useTypedText<Value>(
  value: Value,
  write: (value: Value) => string,
  read: (text: string) => Value,
) {
  const [typed, setTyped] = useState(() => write(value));
  return { text: read(typed) === value ? typed : write(value), setTyped };
}
