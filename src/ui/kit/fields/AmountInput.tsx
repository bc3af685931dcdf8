import { cn } from "@/ui/kit/cn";
import { formatNumber } from "@/ui/kit/numbers";
import { Input } from "./Input";
import type { NumberInputProps } from "./NumberInput";
import { useTypedText } from "./useTypedText";

/** Accepts a minus sign, so that the form can reject the amount. Otherwise -5 would be saved as 5. */
const isAmount = (text: string) => /^₹?-?[\d,]*(\.\d*)?$/.test(text.replace(/\s/g, ""));

/**
 * A field for an amount in rupees. It's shown as 2,50,000 when the user leaves the field, and can be typed with or
 * without commas.
 */
export function AmountInput<EmptyValue extends 0 | null = 0>({
  value,
  onValueChange,
  emptyValue = 0 as EmptyValue,
  className,
  ...rest
}: NumberInputProps<EmptyValue>) {
  const parse = (text: string) => (/\d/.test(text) ? Number(text.replace(/[^\d.-]/g, "")) : emptyValue);
  const format = (amount: number | EmptyValue) =>
    amount === emptyValue ? "" : formatNumber(amount, "typed");
  const { text, setTyped } = useTypedText<number | EmptyValue>(value ?? emptyValue, format, parse);
  return (
    <div className="relative">
      <span aria-hidden className="pointer-events-none absolute top-2 left-[11px] z-1 text-faint">
        ₹
      </span>
      <Input
        mono
        inputMode="decimal"
        autoComplete="off"
        {...rest}
        className={cn("pl-[23px]", className)}
        value={text}
        onChange={({ target }) => {
          if (!isAmount(target.value)) return;
          setTyped(target.value);
          onValueChange(parse(target.value));
        }}
        onBlur={(event) => {
          setTyped(format(parse(text)));
          rest.onBlur?.(event);
        }}
      />
    </div>
  );
}
