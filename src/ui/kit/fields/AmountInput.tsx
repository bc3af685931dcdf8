import { cn } from "@/ui/kit/cn";
import { formatNumber } from "@/ui/kit/numbers";
import { Input } from "./Input";
import type { NumberInputProps } from "./NumberInput";
import { useTypedText } from "./useTypedText";

/** A minus is for the form to refuse: without it, -5 would be saved as 5. */
const isAmount = (text: string) => /^₹?-?[\d,]*(\.\d*)?$/.test(text.replace(/\s/g, ""));

/** Rupees, grouped once the user has gone on: 2,50,000. They can be typed and pasted in either way. */
export function AmountInput<Nothing extends 0 | null = 0>({
  value,
  onValueChange,
  nothing = 0 as Nothing,
  className,
  ...rest
}: NumberInputProps<Nothing>) {
  const read = (text: string) => (/\d/.test(text) ? Number(text.replace(/[^\d.-]/g, "")) : nothing);
  const write = (amount: number | Nothing) => (amount === nothing ? "" : formatNumber(amount, "typed"));
  const { text, setTyped } = useTypedText<number | Nothing>(value ?? nothing, write, read);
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
          onValueChange(read(target.value));
        }}
        onBlur={(event) => {
          setTyped(write(read(text)));
          rest.onBlur?.(event);
        }}
      />
    </div>
  );
}
