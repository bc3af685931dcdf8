import { useQuery } from "@tanstack/react-query";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";

const passwordMastersHttpSource = {
  list: async () => (await callApi("passwordMasters.list", {})).items,
};

/** The portals that clients have logins for. */
export const usePasswordMasters = () =>
  useQuery({ queryKey: ["passwordMasters", "list"], queryFn: passwordMastersHttpSource.list });

export const useCreatePasswordMaster = () => useChange("passwordMasters.create");
export const useUpdatePasswordMaster = () => useChange("passwordMasters.update");
export const useDeletePasswordMaster = () => useChange("passwordMasters.delete", byId);
