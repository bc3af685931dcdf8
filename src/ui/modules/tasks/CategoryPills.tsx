import { Settings } from "lucide-react";
import { Popover } from "radix-ui";
import { useState } from "react";
import { ALL_CATEGORIES, sortByIds } from "@/rules/tasks/categories";
import { useServiceCategories } from "@/ui/data/serviceCategories";
import { Button } from "@/ui/kit/Button";
import { FilterPills } from "@/ui/kit/fields/FilterPills";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { POPUP_PROPS } from "@/ui/kit/overlays/popupProps";
import { ManageCategories } from "./ManageCategories";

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
  const categories = sortByIds(data, order);
  const shown = categories.filter(({ id }) => !hidden.has(id)).map(({ name }) => name);

  return (
    <div className="flex shrink-0 gap-1">
      <FilterPills
        aria-label="Category"
        options={optionsFromNames([ALL_CATEGORIES, ...shown])}
        value={value}
        onValueChange={onValueChange}
      />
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
            {...POPUP_PROPS}
            className="z-10 flex max-h-(--radix-popover-content-available-height) w-60 flex-col overflow-hidden rounded-card border border-popover bg-card shadow-popover outline-none"
          >
            <ManageCategories categories={categories} hidden={hidden} onHide={setHidden} onOrder={setOrder} />
          </Popover.Content>
        </Popover.Portal>
      </Popover.Root>
    </div>
  );
}
