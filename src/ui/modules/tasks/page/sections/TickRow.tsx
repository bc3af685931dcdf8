import { Trash2 } from "lucide-react";
import { type ReactNode, useId } from "react";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { IconButton } from "@/ui/kit/IconButton";
import { useSavedToggle } from "@/ui/records/useSavedToggle";
import { useSaving } from "@/ui/records/useSaving";

interface TickRowProps {
  name: string;
  isTicked: boolean;
  onTick: (isTicked: boolean) => Promise<unknown>;
  /** The title above the reason when ticking fails. */
  notTicked: string;
  onRemove: () => Promise<unknown>;
  notRemoved: string;
  /** Under the name. */
  details?: ReactNode;
  /** At the right, before the bin. */
  children?: ReactNode;
}

/** One of a list of things that get done one by one. Each row saves by itself: several are ticked in a moment. */
export function TickRow({ name, isTicked, details, children, ...change }: TickRowProps) {
  const id = useId();
  const tick = useSavedToggle(isTicked, change.onTick, { errorTitle: change.notTicked });
  const removal = useSaving(change.onRemove, { errorTitle: change.notRemoved });
  return (
    <li className="-mx-1 flex items-start gap-3 border-faintest border-t px-1 py-2 [contain-intrinsic-height:auto_43px] [content-visibility:auto]">
      <Checkbox
        id={id}
        className="mt-1"
        checked={tick.isOn}
        disabled={tick.isSaving}
        onCheckedChange={tick.toggle}
      />
      <div className="min-w-0 flex-1 py-0.5">
        <label
          htmlFor={id}
          className={cn(
            "wrap-anywhere cursor-pointer",
            tick.isOn ? "text-faint line-through" : "text-primary",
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
