import { type ComponentProps, useId } from "react";
import { FieldContext } from "@/ui/kit/fields/field";
import { Select } from "@/ui/kit/fields/Select";

interface LabelledSelectProps extends ComponentProps<typeof Select> {
  label: string;
  /** Sets the select's width. */
  className: string;
}

/** A select with its label on the left, for the row with a page's buttons. */
export function LabelledSelect({ label, className, ...select }: LabelledSelectProps) {
  const id = useId();
  return (
    <div className="flex min-w-0 items-center gap-2">
      <label htmlFor={id} className="font-medium text-secondary text-small">
        {label}
      </label>
      <div className={className}>
        <div className="*:h-7.5! *:font-semibold">
          <FieldContext value={{ id }}>
            <Select {...select} />
          </FieldContext>
        </div>
      </div>
    </div>
  );
}
