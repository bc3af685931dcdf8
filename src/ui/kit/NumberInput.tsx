import { type ComponentProps, useState } from "react";
import { Input } from "./Input";

interface NumberInputProps
  extends Omit<ComponentProps<typeof Input>, "value" | "defaultValue" | "onChange" | "type"> {
  value: number | null | undefined;
  /** Called with 0 when the field is emptied. */
  onValueChange: (value: number) => void;
}

const toText = (value: number) => (value === 0 ? "" : String(value));

/** A field for numbers that is empty while the number is 0. */
export function NumberInput({ value, onValueChange, ...rest }: NumberInputProps) {
  const number = value || 0;
  // "2.50" stays as typed until the screen sets another number.
  const [typed, setTyped] = useState(() => toText(number));

  return (
    <Input
      {...rest}
      type="number"
      value={(Number(typed) || 0) === number ? typed : toText(number)}
      onChange={(event) => {
        setTyped(event.target.value);
        onValueChange(Number(event.target.value));
      }}
    />
  );
}
