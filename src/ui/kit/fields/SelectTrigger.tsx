import { ChevronDown } from "lucide-react";
import type { ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { fieldClasses, useFieldProps } from "./field";

interface SelectTriggerProps extends ComponentProps<"button"> {
  /** The label of the selected option. Without it, the placeholder is shown. */
  label?: string;
  placeholder?: string;
}

/** The button that opens the list of a select. Screen readers read the placeholder if there is no other label. */
export function SelectTrigger({ label, placeholder, className, ...rest }: SelectTriggerProps) {
  const field = useFieldProps();
  return (
    <button
      type="button"
      role="combobox"
      aria-expanded={false}
      {...rest}
      {...field}
      aria-label={rest["aria-label"] ?? (field.id ? undefined : placeholder)}
      className={cn(fieldClasses, "flex h-9 items-center gap-2 px-[11px] text-left", className)}
    >
      <span className={cn("min-w-0 flex-1 truncate", !label && "text-faint")}>{label || placeholder}</span>
      <Icon icon={ChevronDown} size={14} color="faint" />
    </button>
  );
}
