import { queryOptions, useMutation, useQuery } from "@tanstack/react-query";
import { callApi } from "./api/callApi";
import { refreshByKey } from "./api/refresh";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const clientPasswordsHttpSource = {
  list: async (clientId?: string) => (await callApi("clientPasswords.list", { clientId })).items,
  get: (id: string) => callApi("clientPasswords.get", { id }),
  revealPassword: async (id: string) => (await callApi("clientPasswords.revealPassword", { id })).password,
};

const clientPasswordsQuery = (clientId?: string) =>
  queryOptions({
    queryKey: ["clientPasswords", "list", { clientId }],
    queryFn: () => clientPasswordsHttpSource.list(clientId),
  });

/** The logins of one client, or of all clients, without the passwords. */
export const useClientPasswords = (clientId?: string) => useQuery(clientPasswordsQuery(clientId));
export const usePasswordDetail = (id: string) =>
  useQueryById(["clientPasswords", "detail"], clientPasswordsHttpSource.get, id, clientPasswordsQuery());

export const useCreateClientPassword = () => useApiMutation("clientPasswords.create");
export const useUpdateClientPassword = () => useApiMutation("clientPasswords.update");
export const useDeleteClientPassword = () => useApiMutation("clientPasswords.delete", sendId);

/** Returns the password itself. The server records this in the audit log. */
export const useRevealClientPassword = () =>
  useMutation({
    mutationFn: clientPasswordsHttpSource.revealPassword,
    onSuccess: () => void refreshByKey(["auditLog", "clientPassword"]),
  });
