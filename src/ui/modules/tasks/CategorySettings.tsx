import { GripVertical, X } from "lucide-react";
import { Popover } from "radix-ui";
import { type KeyboardEvent, useState } from "react";
import type { ServiceCategory } from "@/contract/serviceCategories";
import { moveIdBefore } from "@/rules/tasks/categories";
import { useServiceCategories } from "@/ui/data/serviceCategories";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { SelectSearchInput } from "@/ui/kit/fields/SelectPopover";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { useRowReorder } from "@/ui/kit/tables/useRowReorder";
import { QueryState } from "@/ui/records/QueryState";

interface CategorySettingsProps {
  /** All categories, in the order of the pills. */
  categories: readonly ServiceCategory[];
  hiddenIds: ReadonlySet<string>;
  onHiddenIdsChange: (hidden: ReadonlySet<string>) => void;
  /** An empty list restores the firm's order. */
  onOrderChange: (ids: readonly string[]) => void;
}

/** Lets the user reorder and hide the category pills. */
export function CategorySettings({
  categories,
  hiddenIds,
  onHiddenIdsChange,
  onOrderChange,
}: CategorySettingsProps) {
  const query = useServiceCategories();
  const [search, setSearch] = useState("");
  const isSearched = search !== "";
  const matchingCategories = categories.filter(({ name }) =>
    name.toLowerCase().includes(search.toLowerCase()),
  );
  const categoryIds = categories.map(({ id }) => id);
  const hiddenCount = categoryIds.filter((id) => hiddenIds.has(id)).length;
  const moveCategory = (movedId: string, targetId: string) =>
    onOrderChange(moveIdBefore(categoryIds, movedId, targetId));
  const { draggingId, setRowRef, startDrag } = useRowReorder(moveCategory);

  function moveWithArrowKeys(event: KeyboardEvent, id: string) {
    const index = categoryIds.indexOf(id);
    if (event.key === "ArrowUp" && index > 0) moveCategory(id, categoryIds[index - 1]);
    else if (event.key === "ArrowDown" && index < categoryIds.length - 1)
      moveCategory(categoryIds[index + 1], id);
    else return;
    event.preventDefault();
  }

  return (
    <>
      <SelectSearchInput
        placeholder="Search"
        value={search}
        onChange={(event) => setSearch(event.target.value)}
      />
      <ul className="max-h-59 min-h-0 overflow-y-auto p-1.5">
        {matchingCategories.map(({ id, name }) => (
          <li
            key={id}
            ref={setRowRef(id)}
            className={cn("flex h-8 items-center gap-1 rounded-control", id === draggingId && "opacity-50")}
          >
            <button
              type="button"
              aria-label={`Move ${name}`}
              title="Drag to move, or use the arrow keys"
              disabled={isSearched}
              onPointerDown={startDrag(id)}
              onKeyDown={(event) => moveWithArrowKeys(event, id)}
              className="grid size-6 shrink-0 cursor-grab touch-none place-items-center rounded-control text-ghost enabled:hover:text-muted disabled:cursor-default disabled:opacity-50"
            >
              <Icon icon={GripVertical} size={14} />
            </button>
            {/* biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is its control */}
            <label className="flex min-w-0 flex-1 items-center gap-2.5">
              <Checkbox
                checked={!hiddenIds.has(id)}
                onCheckedChange={(isShown) =>
                  onHiddenIdsChange(
                    new Set(
                      isShown ? [...hiddenIds].filter((hiddenId) => hiddenId !== id) : [...hiddenIds, id],
                    ),
                  )
                }
              />
              <span className="truncate">{name}</span>
            </label>
          </li>
        ))}
      </ul>
      {matchingCategories.length === 0 && (
        <QueryState query={query} noun="categories">
          <p role="status" className="px-3.5 pb-3 text-faint">
            No categories found.
          </p>
        </QueryState>
      )}
      <footer className="flex shrink-0 items-center gap-1 border-faint border-t py-1.5 pr-2 pl-9">
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is its control */}
        <label className="flex flex-1 items-center gap-2.5">
          <Checkbox
            checked={hiddenCount === 0 || (hiddenCount < categoryIds.length && "indeterminate")}
            onCheckedChange={(isShown) => onHiddenIdsChange(new Set(isShown ? [] : categoryIds))}
          />
          All
        </label>
        <Button
          variant="ghost"
          size="sm"
          onClick={() => {
            onHiddenIdsChange(new Set());
            onOrderChange([]);
          }}
        >
          Reset
        </Button>
        <Popover.Close asChild>
          <IconButton icon={X} title="Close" />
        </Popover.Close>
      </footer>
    </>
  );
}
