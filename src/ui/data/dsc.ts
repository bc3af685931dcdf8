import { useMutation, useQuery } from "@tanstack/react-query";
import { callApi } from "./engine/callApi";
import { refreshKeys } from "./engine/refresh";
import { byId, useChange } from "./engine/useChange";

const dscHttpSource = {
  list: async (clientId?: string) => (await callApi("dsc.list", { clientId })).items,
  revealPassword: async (id: string) => (await callApi("dsc.revealPassword", { id })).password,
};

/** The digital signatures of one client, or of all, by their last day. */
export const useDscList = (clientId?: string) =>
  useQuery({ queryKey: ["dsc", "list", { clientId }], queryFn: () => dscHttpSource.list(clientId) });

export const useCreateDsc = () => useChange("dsc.create");
export const useUpdateDsc = () => useChange("dsc.update");
export const useDeleteDsc = () => useChange("dsc.delete", byId);

/** Asks for the token's password, of which the server makes a note. Null when none is stored. */
export const useRevealDscPassword = () =>
  useMutation({
    mutationFn: dscHttpSource.revealPassword,
    onSuccess: () => void refreshKeys(["auditLog", "dsc"]),
  });
