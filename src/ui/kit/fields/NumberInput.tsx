import type { ComponentProps } from "react";
import { Input } from "./Input";
import { useTypedText } from "./useTypedText";

export interface NumberInputProps<Nothing>
  extends Omit<ComponentProps<typeof Input>, "value" | "defaultValue" | "onChange" | "type"> {
  value: number | null | undefined;
  onValueChange: (value: number | NoInfer<Nothing>) => void;
  /** What an empty field means: 0, or null where that is something else. */
  nothing?: Nothing;
}

export function NumberInput<Nothing extends 0 | null = 0>({
  value,
  onValueChange,
  nothing = 0 as Nothing,
  ...rest
}: NumberInputProps<Nothing>) {
  const read = (text: string) => (text === "" ? nothing : Number(text));
  const { text, setTyped } = useTypedText<number | Nothing>(
    value ?? nothing,
    (number) => (number === nothing ? "" : String(number)),
    read,
  );
  return (
    <Input
      {...rest}
      type="number"
      value={text}
      onChange={(event) => {
        setTyped(event.target.value);
        onValueChange(read(event.target.value));
      }}
    />
  );
}
