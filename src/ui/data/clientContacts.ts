import { useMutation } from "@tanstack/react-query";
import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const clientContactsHttpSource = {
  list: async (clientId: string) => (await callApi("clientContacts.list", { clientId })).items,
  /** Searches the contacts of all clients. `q` can't be empty. */
  search: async (q: string) => (await callApi("clientContacts.search", { q })).items,
};

export const useClientContactsList = (clientId: string) =>
  useQueryById(["clientContacts"], clientContactsHttpSource.list, clientId);

/** The mutation's `data` has the results of the latest search. */
export const useSearchClientContacts = () => useMutation({ mutationFn: clientContactsHttpSource.search });

export const useCreateClientContact = (clientId: string) =>
  useApiMutation(
    "clientContacts.create",
    (send, contact: Omit<RendererInput<"clientContacts.create">, "clientId">) =>
      send({ clientId, ...contact }),
  );
export const useUpdateClientContact = () => useApiMutation("clientContacts.update");
export const useDeleteClientContact = () => useApiMutation("clientContacts.delete", sendId);
