import type { ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import { fieldClasses, useFieldProps } from "./field";

export const Textarea = ({ rows = 3, className, ...rest }: ComponentProps<"textarea">) => (
  <textarea
    {...useFieldProps()}
    rows={rows}
    className={cn(fieldClasses, "block resize-y px-[11px] py-[7px]", className)}
    {...rest}
  />
);
