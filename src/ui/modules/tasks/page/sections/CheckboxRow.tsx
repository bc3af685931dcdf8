import { Trash2 } from "lucide-react";
import { type ReactNode, useId } from "react";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { IconButton } from "@/ui/kit/IconButton";
import { useSavedToggle } from "@/ui/records/useSavedToggle";
import { useSaving } from "@/ui/records/useSaving";

interface CheckboxRowProps {
  name: string;
  isChecked: boolean;
  onCheckedChange: (isChecked: boolean) => Promise<unknown>;
  /** The title of the toast if the change fails. The reason is shown below it. */
  checkErrorTitle: string;
  onRemove: () => Promise<unknown>;
  removeErrorTitle: string;
  /** Shown below the name. */
  details?: ReactNode;
  /** Shown to the left of the remove button. */
  children?: ReactNode;
}

/**
 * An item that can be completed, with a checkbox and a remove button. Each row saves separately, so that the user can
 * check several quickly.
 */
export function CheckboxRow({ name, isChecked, details, children, ...actions }: CheckboxRowProps) {
  const id = useId();
  const checkbox = useSavedToggle(isChecked, actions.onCheckedChange, {
    errorTitle: actions.checkErrorTitle,
  });
  const removal = useSaving(actions.onRemove, { errorTitle: actions.removeErrorTitle });
  return (
    <li className="-mx-1 flex items-start gap-3 border-faintest border-t px-1 py-2 [contain-intrinsic-height:auto_43px] [content-visibility:auto]">
      <Checkbox
        id={id}
        className="mt-1"
        checked={checkbox.isOn}
        disabled={checkbox.isSaving}
        onCheckedChange={checkbox.toggle}
      />
      <div className="min-w-0 flex-1 py-0.5">
        <label
          htmlFor={id}
          className={cn(
            "wrap-anywhere cursor-pointer",
            checkbox.isOn ? "text-faint line-through" : "text-primary",
          )}
        >
          {name}
        </label>
        {details}
      </div>
      <div className="flex h-6.5 items-center">{children}</div>
      <IconButton
        icon={Trash2}
        color="danger"
        title="Remove"
        aria-label={`Remove ${name}`}
        disabled={removal.isSaving}
        onClick={() => removal.save()}
      />
    </li>
  );
}
