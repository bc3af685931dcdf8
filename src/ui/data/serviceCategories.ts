import { useQuery } from "@tanstack/react-query";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";

const serviceCategoriesHttpSource = {
  list: async () => (await callApi("serviceCategories.list", {})).items,
};

/** Services store the category's name, not its id. */
export const useServiceCategories = () =>
  useQuery({ queryKey: ["serviceCategories", "list"], queryFn: serviceCategoriesHttpSource.list });

export const useCreateServiceCategory = () =>
  useApiMutation("serviceCategories.create", (send, name: string) => send({ name }));
export const useUpdateServiceCategory = () => useApiMutation("serviceCategories.update");
export const useDeleteServiceCategory = () => useApiMutation("serviceCategories.delete", sendId);
