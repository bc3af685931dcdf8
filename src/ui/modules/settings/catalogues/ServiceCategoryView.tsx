import { useState } from "react";
import type { ServiceCategory } from "@/contract/serviceCategories";
import {
  useCreateServiceCategory,
  useDeleteServiceCategory,
  useServiceCategories,
  useUpdateServiceCategory,
} from "@/ui/data/serviceCategories";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { Input } from "@/ui/kit/fields/Input";
import { HUES, hueFor } from "@/ui/kit/hues";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { FocusFallback } from "@/ui/modules/settings/FocusFallback";
import { RenameInput } from "@/ui/modules/settings/RenameInput";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SettingsRow } from "@/ui/modules/settings/SettingsRow";
import { QueryState } from "@/ui/records/QueryState";
import { removeSentText } from "@/ui/records/removeSentText";
import { useSaving } from "@/ui/records/useSaving";
import { DefaultBadge } from "./DefaultBadge";

export function ServiceCategoryView() {
  const query = useServiceCategories();
  const [renamedId, setRenamedId] = useState<string>();
  const remove = useDeleteServiceCategory().mutateAsync;
  const removal = useSaving(
    async ({ id, name }: ServiceCategory) => {
      await remove(id);
      return name;
    },
    { successMessage: (name) => `"${name}" deleted`, errorTitle: "Could not delete category" },
  );

  return (
    <FocusFallback>
      <SettingsCard
        title={query.data ? `Service Category (${query.data.length})` : "Service Category"}
        subtitle="Categories services are grouped under"
        actions={<AddCategoryForm />}
      >
        <QueryState query={query} noun="categories">
          <ul>
            {query.data?.map((category) =>
              category.id === renamedId ? (
                <RenameCategoryRow
                  key={category.id}
                  category={category}
                  onEnd={() => setRenamedId(undefined)}
                />
              ) : (
                <SettingsRow
                  key={category.id}
                  leading={<CategoryDot name={category.name} />}
                  title={category.name}
                  trailing={
                    category.isDefault ? (
                      <DefaultBadge />
                    ) : (
                      <MoreMenu label={`Actions for ${category.name}`} isInRow>
                        <DropdownMenuItem onSelect={() => setRenamedId(category.id)}>Rename</DropdownMenuItem>
                        <DropdownMenuItem
                          danger
                          disabled={removal.isSaving}
                          onSelect={() => removal.save(category)}
                        >
                          Delete
                        </DropdownMenuItem>
                      </MoreMenu>
                    )
                  }
                />
              ),
            )}
          </ul>
        </QueryState>
      </SettingsCard>
    </FocusFallback>
  );
}

const CategoryDot = ({ name }: { name: string }) => (
  <span className={cn("size-2 shrink-0 rounded-full", HUES[hueFor(name)].solid)} />
);

/** A button that is replaced by a text field when the user clicks it. */
function AddCategoryForm() {
  const [name, setName] = useState<string>();
  const { save, isSaving } = useSaving(useCreateServiceCategory().mutateAsync, {
    errorTitle: "Could not add category",
    close: () => setName((currentName) => removeSentText(name!, currentName) || undefined),
  });
  if (name === undefined) {
    return (
      <Button variant="primary" onClick={() => setName("")}>
        + Add
      </Button>
    );
  }
  return (
    <form
      className="flex items-center gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        if (name.trim()) save(name.trim());
        else setName(undefined);
      }}
    >
      <Input
        autoFocus
        aria-label="Category name"
        placeholder="Category name"
        value={name}
        onChange={(event) => setName(event.target.value)}
        onKeyDown={(event) => event.key === "Escape" && setName(undefined)}
      />
      <Button variant="primary" type="submit" disabled={isSaving}>
        Add
      </Button>
    </form>
  );
}

interface RenameCategoryRowProps {
  category: ServiceCategory;
  onEnd: () => void;
}

/** The row of a category while the user changes its name. */
function RenameCategoryRow({ category, onEnd }: RenameCategoryRowProps) {
  const update = useUpdateServiceCategory().mutateAsync;
  const [madeOf] = useState({ name: category.name });
  const { save, isSaving } = useSaving(
    (name: string) => update({ id: category.id, name, madeOf }).finally(onEnd),
    { errorTitle: "Could not rename category" },
  );
  return (
    <SettingsRow
      leading={<CategoryDot name={category.name} />}
      title={
        <RenameInput
          label="Category name"
          name={category.name}
          isSaving={isSaving}
          onEnd={(name) => (name ? save(name) : onEnd())}
        />
      }
    />
  );
}
