import { Lock, Plus } from "lucide-react";
import type { ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import { SelectTrigger } from "@/ui/kit/fields/SelectTrigger";
import { Icon } from "@/ui/kit/Icon";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/ui/kit/overlays/DropdownMenu";
import { AddCategoryDialog } from "./AddCategoryDialog";
import { QueryState } from "./QueryState";
import { useEntryDialog } from "./useEntryDialog";

export interface CategoryControlProps {
  /** The name of the chosen category. */
  value: string;
  onValueChange: (name: string) => void;
  disabled?: boolean;
}

interface CategorySelectProps
  extends CategoryControlProps,
    Pick<ComponentProps<typeof AddCategoryDialog>, "noun" | "create"> {
  categories: ComponentProps<typeof QueryState>["query"] & {
    data: { id: string; name: string; isDefault: boolean }[] | undefined;
  };
  /** Whether text typed for a new category is kept after "Cancel", until the dialog is opened again. */
  keepsTextOnCancel?: boolean;
}

/** A select for the firm's categories, in which the user can also add one. Built-in categories have a lock icon. */
export function CategorySelect({
  categories,
  value,
  onValueChange,
  disabled,
  keepsTextOnCancel,
  ...category
}: CategorySelectProps) {
  const { open, dialog } = useEntryDialog();
  const focusedCategory = categories.data?.find(({ name }) => name === value) ?? categories.data?.[0];

  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger disabled={disabled}>
          <SelectTrigger label={value} placeholder="Category" className="aria-expanded:[&>svg]:rotate-180" />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="start" sideOffset={4} width="trigger">
          <DropdownMenuItem icon={Plus} hue="blue" onSelect={open}>
            <span className="font-semibold text-brand">Add New</span>
          </DropdownMenuItem>
          <DropdownMenuSeparator />
          {categories.data?.map(({ id, name, isDefault }) => (
            <DropdownMenuItem
              key={id}
              title={name}
              hasInitialFocus={id === focusedCategory?.id}
              onSelect={() => onValueChange(name)}
            >
              <span className={cn("flex items-center gap-2", name === value && "font-medium text-brand")}>
                <span className="min-w-0 flex-1 truncate">{name}</span>
                {isDefault && <Icon icon={Lock} size={12} color="faint" />}
              </span>
            </DropdownMenuItem>
          ))}
          <QueryState query={categories} noun="categories" />
        </DropdownMenuContent>
      </DropdownMenu>
      {dialog && (
        <AddCategoryDialog
          {...category}
          {...dialog}
          onCancel={keepsTextOnCancel ? dialog.onCancel : dialog.onClose}
          onCreated={onValueChange}
        />
      )}
    </>
  );
}
