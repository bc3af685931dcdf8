import { useClientGroupCategories, useCreateClientGroupCategory } from "@/ui/data/clientGroups";
import { type CategoryControlProps, CategorySelect } from "@/ui/records/CategorySelect";

export const ClientGroupCategorySelect = (props: CategoryControlProps) => (
  <CategorySelect
    noun="Client Group"
    categories={useClientGroupCategories()}
    create={useCreateClientGroupCategory().mutateAsync}
    keepsTextOnCancel
    {...props}
  />
);
