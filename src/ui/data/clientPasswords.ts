import { queryOptions, useMutation, useQuery } from "@tanstack/react-query";
import { callApi } from "./engine/callApi";
import { refreshKeys } from "./engine/refresh";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";

const clientPasswordsHttpSource = {
  list: async (clientId?: string) => (await callApi("clientPasswords.list", { clientId })).items,
  get: (id: string) => callApi("clientPasswords.get", { id }),
  revealPassword: async (id: string) => (await callApi("clientPasswords.revealPassword", { id })).password,
};

const listQuery = (clientId?: string) =>
  queryOptions({
    queryKey: ["clientPasswords", "list", { clientId }],
    queryFn: () => clientPasswordsHttpSource.list(clientId),
  });

/** The logins of one client, or of all. The passwords themselves aren't among what is read. */
export const useClientPasswords = (clientId?: string) => useQuery(listQuery(clientId));
export const usePasswordDetail = (id: string) =>
  useById(["clientPasswords", "detail"], clientPasswordsHttpSource.get, id, listQuery());

export const useCreateClientPassword = () => useChange("clientPasswords.create");
export const useUpdateClientPassword = () => useChange("clientPasswords.update");
export const useDeleteClientPassword = () => useChange("clientPasswords.delete", byId);

/** Asks for the password itself, of which the server makes a note. */
export const useRevealClientPassword = () =>
  useMutation({
    mutationFn: clientPasswordsHttpSource.revealPassword,
    onSuccess: () => void refreshKeys(["auditLog", "clientPassword"]),
  });
