import { Switch } from "radix-ui";
import type { ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import { useFieldProps } from "./field";

const SIZES = {
  md: { track: "h-[21px] w-[38px]", thumb: "size-[17px] data-[state=checked]:translate-x-[17px]" },
  sm: { track: "h-[19px] w-[34px]", thumb: "size-[15px] data-[state=checked]:translate-x-[15px]" },
};

interface ToggleSwitchProps extends ComponentProps<typeof Switch.Root> {
  size?: keyof typeof SIZES;
}

/** Needs a surrounding `FormField`, an `aria-label`, or a label for its id. */
export const ToggleSwitch = ({ size = "md", className, ...rest }: ToggleSwitchProps) => (
  <Switch.Root
    {...useFieldProps()}
    className={cn(
      "shrink-0 rounded-full border border-input bg-search-hover transition-colors disabled:cursor-not-allowed disabled:opacity-50 data-[state=checked]:border-brand data-[state=checked]:bg-brand",
      SIZES[size].track,
      className,
    )}
    {...rest}
  >
    <Switch.Thumb
      className={cn(
        "block translate-x-0.5 rounded-full bg-card shadow-raised transition-transform",
        SIZES[size].thumb,
      )}
    />
  </Switch.Root>
);
