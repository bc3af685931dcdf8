import { Settings } from "lucide-react";
import { Popover } from "radix-ui";
import { useState } from "react";
import { useServiceCategories } from "@/ui/data/serviceCategories";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { POPOVER_ROOM } from "@/ui/kit/popoverRoom";
import { useWheelScrollX } from "@/ui/kit/useWheelScrollX";
import { ManageCategories } from "./ManageCategories";
import { ALL_CATEGORIES, inOrder } from "./rules/categories";

const NONE: ReadonlySet<string> = new Set();

interface CategoryPillsProps {
  /** A category's name, or `ALL_CATEGORIES`. */
  value: string;
  onValueChange: (category: string) => void;
}

/** Narrows a list of tasks to a category of services. Which ones are offered, and in what order, is the user's choice. */
export function CategoryPills({ value, onValueChange }: CategoryPillsProps) {
  const { data = [] } = useServiceCategories();
  const [order, setOrder] = useState<readonly string[]>([]);
  const [hidden, setHidden] = useState(NONE);
  const categories = inOrder(data, order);
  const shown = categories.filter(({ id }) => !hidden.has(id)).map(({ name }) => name);

  return (
    <div className="flex shrink-0 gap-1">
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't scroll as a strip */}
      <div
        ref={useWheelScrollX()}
        role="group"
        aria-label="Category"
        className="flex min-w-0 flex-1 gap-1 overflow-x-auto [mask:linear-gradient(90deg,currentColor_calc(100%-24px),transparent)] [scrollbar-width:none]"
      >
        {[ALL_CATEGORIES, ...shown].map((name) => (
          <button
            key={name}
            type="button"
            aria-pressed={name === value}
            onClick={() => onValueChange(name)}
            className={cn(
              "h-7 shrink-0 whitespace-nowrap rounded-full border px-2.25 text-control focus-visible:-outline-offset-2 short:h-6",
              name === value
                ? "border-brand-tint bg-brand-tint font-semibold text-brand"
                : "border-transparent text-subtle hover:text-primary",
            )}
          >
            {name}
          </button>
        ))}
      </div>
      <Popover.Root>
        <Popover.Trigger asChild>
          <Button variant="ghost" className="short:h-6">
            <Icon icon={Settings} size={14} />
            Manage
          </Button>
        </Popover.Trigger>
        <Popover.Portal>
          <Popover.Content
            aria-label="Manage categories"
            align="end"
            sideOffset={4}
            collisionPadding={POPOVER_ROOM}
            className="z-10 flex max-h-(--radix-popover-content-available-height) w-60 flex-col overflow-hidden rounded-card border border-popover bg-card shadow-popover outline-none"
          >
            <ManageCategories categories={categories} hidden={hidden} onHide={setHidden} onOrder={setOrder} />
          </Popover.Content>
        </Popover.Portal>
      </Popover.Root>
    </div>
  );
}
