import { useCreateServiceCategory, useServiceCategories } from "@/ui/data/serviceCategories";
import { type CategoryControlProps, CategorySelect } from "@/ui/records/CategorySelect";

export const ServiceCategorySelect = (choice: CategoryControlProps) => (
  <CategorySelect
    noun="Service"
    categories={useServiceCategories()}
    create={useCreateServiceCategory().mutateAsync}
    {...choice}
  />
);
