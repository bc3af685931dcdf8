import { useQuery } from "@tanstack/react-query";
import { callApi } from "./engine/callApi";
import { useChange } from "./engine/useChange";

const serviceCategoriesHttpSource = {
  list: async () => (await callApi("serviceCategories.list", {})).items,
  create: (name: string) => callApi("serviceCategories.create", { name }),
  update: (renamed: { id: string; name: string }) => callApi("serviceCategories.update", renamed),
  remove: (id: string) => callApi("serviceCategories.delete", { id }),
};

/** Services hold their category's name, not its id. */
export const useServiceCategories = () =>
  useQuery({ queryKey: ["serviceCategories", "list"], queryFn: serviceCategoriesHttpSource.list });

export const useCreateServiceCategory = () => useChange(serviceCategoriesHttpSource.create, "settings");
export const useUpdateServiceCategory = () => useChange(serviceCategoriesHttpSource.update, "settings");
export const useDeleteServiceCategory = () => useChange(serviceCategoriesHttpSource.remove, "settings");
