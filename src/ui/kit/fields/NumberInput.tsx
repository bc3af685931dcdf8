import type { ComponentProps } from "react";
import { Input } from "./Input";
import { useTypedText } from "./useTypedText";

export interface NumberInputProps<EmptyValue>
  extends Omit<ComponentProps<typeof Input>, "value" | "defaultValue" | "onChange" | "type"> {
  value: number | null | undefined;
  onValueChange: (value: number | NoInfer<EmptyValue>) => void;
  /** The value of an empty field: 0, or null if 0 means something else. */
  emptyValue?: EmptyValue;
}

export function NumberInput<EmptyValue extends 0 | null = 0>({
  value,
  onValueChange,
  emptyValue = 0 as EmptyValue,
  ...rest
}: NumberInputProps<EmptyValue>) {
  const parse = (text: string) => (text === "" ? emptyValue : Number(text));
  const { text, setTyped } = useTypedText<number | EmptyValue>(
    value ?? emptyValue,
    (number) => (number === emptyValue ? "" : String(number)),
    parse,
  );
  return (
    <Input
      {...rest}
      type="number"
      value={text}
      onChange={(event) => {
        setTyped(event.target.value);
        onValueChange(parse(event.target.value));
      }}
    />
  );
}
