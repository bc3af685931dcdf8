import { useCreateServiceCategory, useServiceCategories } from "@/ui/data/serviceCategories";
import { type CategoryControlProps, CategorySelect } from "@/ui/records/CategorySelect";

export const ServiceCategorySelect = (props: CategoryControlProps) => (
  <CategorySelect
    noun="Service"
    categories={useServiceCategories()}
    create={useCreateServiceCategory().mutateAsync}
    {...props}
  />
);
