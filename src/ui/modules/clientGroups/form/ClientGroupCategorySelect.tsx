import { useClientGroupCategories, useCreateClientGroupCategory } from "@/ui/data/clientGroups";
import { type CategoryChoice, CategorySelect } from "@/ui/records/CategorySelect";

export const ClientGroupCategorySelect = (choice: CategoryChoice) => (
  <CategorySelect
    noun="Client Group"
    categories={useClientGroupCategories()}
    create={useCreateClientGroupCategory().mutateAsync}
    keepsCancelled
    {...choice}
  />
);
