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
import { CategorySettings } from "./CategorySettings";

const NONE_HIDDEN: ReadonlySet<string> = new Set();

interface CategoryPillsProps {
  /** A category's name, or `ALL_CATEGORIES`. */
  value: string;
  onValueChange: (category: string) => void;
}

/** Filters tasks by service category. The user can reorder and hide the pills. */
export function CategoryPills({ value, onValueChange }: CategoryPillsProps) {
  const { data = [] } = useServiceCategories();
  const [orderedIds, setOrderedIds] = useState<readonly string[]>([]);
  const [hiddenIds, setHiddenIds] = useState(NONE_HIDDEN);
  const categories = sortByIds(data, orderedIds);
  const shownNames = categories.filter(({ id }) => !hiddenIds.has(id)).map(({ name }) => name);

  return (
    <div className="flex shrink-0 gap-1">
      <FilterPills
        aria-label="Category"
        options={optionsFromNames([ALL_CATEGORIES, ...shownNames])}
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
            <CategorySettings
              categories={categories}
              hiddenIds={hiddenIds}
              onHiddenIdsChange={setHiddenIds}
              onOrderChange={setOrderedIds}
            />
          </Popover.Content>
        </Popover.Portal>
      </Popover.Root>
    </div>
  );
}
