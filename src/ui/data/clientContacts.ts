import { useMutation } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";

const clientContactsHttpSource = {
  list: async (clientId: string) => (await callApi("clientContacts.list", { clientId })).items,
  /** Over the contacts of all clients. The text can't be empty. */
  search: async (q: string) => (await callApi("clientContacts.search", { q })).items,
};

export const useClientContactsList = (clientId: string) =>
  useById(["clientContacts"], clientContactsHttpSource.list, clientId);

/** Holds what the latest search found. */
export const useSearchClientContacts = () => useMutation({ mutationFn: clientContactsHttpSource.search });

export const useCreateClientContact = (clientId: string) =>
  useChange("clientContacts.create", (send, contact: Omit<PageInput<"clientContacts.create">, "clientId">) =>
    send({ clientId, ...contact }),
  );
export const useUpdateClientContact = () => useChange("clientContacts.update");
export const useDeleteClientContact = () => useChange("clientContacts.delete", byId);
