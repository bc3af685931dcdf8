import type { ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import { fieldLook, useFieldProps } from "./field";

export const Textarea = ({ rows = 3, className, ...rest }: ComponentProps<"textarea">) => (
  <textarea
    {...useFieldProps()}
    rows={rows}
    className={cn(fieldLook, "block resize-y px-[11px] py-[7px]", className)}
    {...rest}
  />
);
