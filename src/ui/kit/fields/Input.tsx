import type { ChangeEvent, ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import { fieldClasses, useFieldProps } from "./field";

interface InputProps extends ComponentProps<"input"> {
  /** A monospace font, for codes and numbers. */
  mono?: boolean;
  /** Converts the text to capital letters. */
  capitals?: boolean;
}

const DATE_AND_TIME_TYPES = ["date", "month", "time", "datetime-local"];
/** Without a maximum, a year can have six digits: typing 2027 over 2026 resulted in 262027. */
const LATEST_DATE: Partial<Record<string, string>> = { date: "9999-12-31", month: "9999-12" };

/** Changes the text in the field itself, so that the cursor keeps its position. */
function convertToCapitals({ target }: ChangeEvent<HTMLInputElement>) {
  const { selectionStart, selectionEnd } = target;
  target.value = target.value.toUpperCase();
  target.setSelectionRange(selectionStart, selectionEnd);
}

export function Input({ mono, capitals, className, ...rest }: InputProps) {
  // Without a value, these fields show "dd/mm/yyyy". It looks like a placeholder, and is hidden if the field is
  // disabled.
  const isBlank = rest.value === "" && DATE_AND_TIME_TYPES.includes(rest.type ?? "text");
  return (
    <input
      {...useFieldProps()}
      // Otherwise the mouse wheel would change the number in a focused field while the user scrolls the form.
      onWheel={rest.type === "number" ? (event) => event.currentTarget.blur() : undefined}
      min={rest.type === "date" ? "1900-01-01" : undefined}
      max={LATEST_DATE[rest.type ?? ""]}
      className={cn(
        fieldClasses,
        "h-9 px-[11px]",
        isBlank && "not-focus:text-faint disabled:text-transparent!",
        mono && "font-mono tracking-[-0.02em]",
        className,
      )}
      {...rest}
      onChange={(event) => {
        if (capitals) convertToCapitals(event);
        rest.onChange?.(event);
      }}
    />
  );
}
