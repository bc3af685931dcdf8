import { Check, Minus } from "lucide-react";
import { Checkbox as Primitive } from "radix-ui";
import type { ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import { useFieldProps } from "./field";

/** The classes of a checkbox, also for rows that are a button as a whole. Its state must be in `data-state`. */
export const checkboxClasses =
  "grid size-4 shrink-0 place-items-center rounded-[5px] border-[1.5px] border-input bg-card text-on-brand aria-invalid:border-danger disabled:cursor-not-allowed disabled:bg-search disabled:opacity-50 data-[state=checked]:border-brand data-[state=indeterminate]:border-brand data-[state=checked]:bg-brand data-[state=indeterminate]:bg-brand";

interface CheckboxProps extends Omit<ComponentProps<typeof Primitive.Root>, "checked" | "onCheckedChange"> {
  checked: boolean | "indeterminate";
  onCheckedChange: (checked: boolean) => void;
}

/** Needs a surrounding `FormField`, an `aria-label`, or a label for its id. */
export const Checkbox = ({ checked, onCheckedChange, className, ...rest }: CheckboxProps) => (
  <Primitive.Root
    {...useFieldProps()}
    checked={checked}
    // A click on an indeterminate checkbox checks it.
    onCheckedChange={(next) => onCheckedChange(next === true)}
    className={cn(checkboxClasses, className)}
    {...rest}
  >
    <Primitive.Indicator>
      {checked === "indeterminate" ? (
        <Minus size={11} strokeWidth={3.4} />
      ) : (
        <Check size={11} strokeWidth={3.4} />
      )}
    </Primitive.Indicator>
  </Primitive.Root>
);
