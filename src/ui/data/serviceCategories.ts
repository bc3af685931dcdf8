import { useQuery } from "@tanstack/react-query";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";

const serviceCategoriesHttpSource = {
  list: async () => (await callApi("serviceCategories.list", {})).items,
};

/** Services hold their category's name, not its id. */
export const useServiceCategories = () =>
  useQuery({ queryKey: ["serviceCategories", "list"], queryFn: serviceCategoriesHttpSource.list });

export const useCreateServiceCategory = () =>
  useChange("serviceCategories.create", (send, name: string) => send({ name }));
export const useUpdateServiceCategory = () => useChange("serviceCategories.update");
export const useDeleteServiceCategory = () => useChange("serviceCategories.delete", byId);
