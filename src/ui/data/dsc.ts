import { useMutation, useQuery } from "@tanstack/react-query";
import { callApi } from "./api/callApi";
import { refreshByKey } from "./api/refresh";
import { sendId, useApiMutation } from "./api/useApiMutation";

const dscHttpSource = {
  list: async (clientId?: string) => (await callApi("dsc.list", { clientId })).items,
  revealPassword: async (id: string) => (await callApi("dsc.revealPassword", { id })).password,
};

/** The digital signature certificates (DSCs) of one client, or of all clients, sorted by expiry date. */
export const useDscList = (clientId?: string) =>
  useQuery({ queryKey: ["dsc", "list", { clientId }], queryFn: () => dscHttpSource.list(clientId) });

export const useCreateDsc = () => useApiMutation("dsc.create");
export const useUpdateDsc = () => useApiMutation("dsc.update");
export const useDeleteDsc = () => useApiMutation("dsc.delete", sendId);

/** Returns the token's password, or null if none is stored. The server records this in the audit log. */
export const useRevealDscPassword = () =>
  useMutation({
    mutationFn: dscHttpSource.revealPassword,
    onSuccess: () => void refreshByKey(["auditLog", "dsc"]),
  });
