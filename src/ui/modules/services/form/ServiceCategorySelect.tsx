import { useCreateServiceCategory, useServiceCategories } from "@/ui/data/serviceCategories";
import { type CategoryChoice, CategorySelect } from "@/ui/records/CategorySelect";

export const ServiceCategorySelect = (choice: CategoryChoice) => (
  <CategorySelect
    noun="Service"
    categories={useServiceCategories()}
    create={useCreateServiceCategory().mutateAsync}
    {...choice}
  />
);
