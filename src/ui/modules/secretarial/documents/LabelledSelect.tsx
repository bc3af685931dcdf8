import { type ComponentProps, useId } from "react";
import { FieldContext } from "@/ui/kit/fields/field";
import { Select } from "@/ui/kit/fields/Select";

interface LabelledSelectProps extends ComponentProps<typeof Select> {
  label: string;
  /** Its width. */
  className: string;
}

/** A choice among a page's buttons, with its name before it. */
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
