import { type ComponentProps, useId } from "react";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";

interface SwitchRowProps extends Pick<ComponentProps<typeof ToggleSwitch>, "checked" | "onCheckedChange"> {
  label: string;
  description: string;
}

export function SwitchRow({ label, description, ...toggle }: SwitchRowProps) {
  const id = useId();
  const descriptionId = useId();
  return (
    <div className="flex min-h-14 items-center gap-4 px-3.5 py-2.5">
      <div className="min-w-0 flex-1">
        <label htmlFor={id} className="font-semibold text-primary">
          {label}
        </label>
        <p id={descriptionId} className="text-small text-subtle">
          {description}
        </p>
      </div>
      <ToggleSwitch size="sm" id={id} aria-describedby={descriptionId} {...toggle} />
    </div>
  );
}
