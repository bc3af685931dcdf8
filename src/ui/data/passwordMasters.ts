import { useQuery } from "@tanstack/react-query";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";

const passwordMastersHttpSource = {
  list: async () => (await callApi("passwordMasters.list", {})).items,
};

/** The firm's "password masters": the websites for which it stores clients' logins, such as "GST Portal". */
export const usePasswordMasters = () =>
  useQuery({ queryKey: ["passwordMasters", "list"], queryFn: passwordMastersHttpSource.list });

export const useCreatePasswordMaster = () => useApiMutation("passwordMasters.create");
export const useUpdatePasswordMaster = () => useApiMutation("passwordMasters.update");
export const useDeletePasswordMaster = () => useApiMutation("passwordMasters.delete", sendId);
