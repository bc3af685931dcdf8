import { useQuery } from "@tanstack/react-query";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";

const licensesHttpSource = {
  list: async () => (await callApi("licenses.list", {})).items,
};

/** The licenses of all clients, sorted by expiry date. */
export const useLicensesList = () =>
  useQuery({ queryKey: ["licenses", "list"], queryFn: licensesHttpSource.list });

export const useCreateLicense = () => useApiMutation("licenses.create");
export const useUpdateLicense = () => useApiMutation("licenses.update");
export const useDeleteLicense = () => useApiMutation("licenses.delete", sendId);
