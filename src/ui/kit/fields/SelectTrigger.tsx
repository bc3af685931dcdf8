import { ChevronDown } from "lucide-react";
import type { ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { fieldLook, useFieldProps } from "./field";

interface SelectTriggerProps extends ComponentProps<"button"> {
  /** What is chosen. Without it the placeholder shows. */
  label?: string;
  placeholder?: string;
}

/** The closed look of every select. Its placeholder names it where no label and no `FormField` does. */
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
      className={cn(fieldLook, "flex h-9 items-center gap-2 px-[11px] text-left", className)}
    >
      <span className={cn("min-w-0 flex-1 truncate", !label && "text-faint")}>{label || placeholder}</span>
      <Icon icon={ChevronDown} size={14} color="faint" />
    </button>
  );
}
