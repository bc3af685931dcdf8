import { useQuery } from "@tanstack/react-query";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";

const licensesHttpSource = {
  list: async () => (await callApi("licenses.list", {})).items,
};

/** What clients may not work without, by its last day. */
export const useLicensesList = () =>
  useQuery({ queryKey: ["licenses", "list"], queryFn: licensesHttpSource.list });

export const useCreateLicense = () => useChange("licenses.create");
export const useUpdateLicense = () => useChange("licenses.update");
export const useDeleteLicense = () => useChange("licenses.delete", byId);
