import { useMutation } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

type NewContact = PageInput<"clientContacts.create">;

const clientContactsHttpSource = {
  list: async (clientId: string) => (await callApi("clientContacts.list", { clientId })).items,
  /** Over the contacts of all clients. The text can't be empty. */
  search: async (q: string) => (await callApi("clientContacts.search", { q })).items,
  create: (input: NewContact) => callApi("clientContacts.create", input),
  update: (input: PageInput<"clientContacts.update">) => callApi("clientContacts.update", input),
  remove: (id: string) => callApi("clientContacts.delete", { id }),
};

export const useClientContactsList = (clientId: string) =>
  useById(["clientContacts"], clientContactsHttpSource.list, clientId);

/** Holds what the latest search found. */
export const useSearchClientContacts = () => useMutation({ mutationFn: clientContactsHttpSource.search });

export const useCreateClientContact = (clientId: string) =>
  useChange(
    (contact: Omit<NewContact, "clientId">) => clientContactsHttpSource.create({ clientId, ...contact }),
    "client-contacts",
  );
export const useUpdateClientContact = () => useChange(clientContactsHttpSource.update, "client-contacts");
export const useDeleteClientContact = () => useChange(clientContactsHttpSource.remove, "client-contacts");
