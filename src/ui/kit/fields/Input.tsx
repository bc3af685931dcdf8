import type { ChangeEvent, ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import { fieldLook, useFieldProps } from "./field";

interface InputProps extends ComponentProps<"input"> {
  /** For codes and numbers that are compared. */
  mono?: boolean;
  /** Turns what is typed into capitals. */
  capitals?: boolean;
}

const PARTED_TYPES = ["date", "month", "time", "datetime-local"];
/** Without an end a year has six digits: 2027, typed over 2026, became 262027. */
const LAST: Partial<Record<string, string>> = { date: "9999-12-31", month: "9999-12" };

/** Done in the field itself, so that the cursor stays where it was. */
function capitalize({ target }: ChangeEvent<HTMLInputElement>) {
  const { selectionStart, selectionEnd } = target;
  target.value = target.value.toUpperCase();
  target.setSelectionRange(selectionStart, selectionEnd);
}

export function Input({ mono, capitals, className, ...rest }: InputProps) {
  // Without a value these show "dd/mm/yyyy", which reads as a placeholder, and makes no sense where nobody can type.
  const isBlank = rest.value === "" && PARTED_TYPES.includes(rest.type ?? "text");
  return (
    <input
      {...useFieldProps()}
      // The wheel changes the number in a focused field, while the user only scrolls the form.
      onWheel={rest.type === "number" ? (event) => event.currentTarget.blur() : undefined}
      min={rest.type === "date" ? "1900-01-01" : undefined}
      max={LAST[rest.type ?? ""]}
      className={cn(
        fieldLook,
        "h-9 px-[11px]",
        isBlank && "not-focus:text-faint disabled:text-transparent!",
        mono && "font-mono tracking-[-0.02em]",
        className,
      )}
      {...rest}
      onChange={(event) => {
        if (capitals) capitalize(event);
        rest.onChange?.(event);
      }}
    />
  );
}
